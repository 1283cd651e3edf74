#pragma once

#include "ui/ObjectPointer.h"

#include <map>

class CScriptObject;
class CScriptObjectGroup;
class CStand;
class CVisual;

// What lives on one plane of the scene. The state map keeps a record of each, from which it is made again.
struct PlaneObjects
{
    TObjectPointer<CVisual> visual;                           // the picture behind everything else
    std::map<int, TObjectPointer<CStand>> stands;             // by position
    std::map<int, TObjectPointer<CScriptObject>> objects;     // by number
    std::map<int, TObjectPointer<CScriptObjectGroup>> groups; // by number
};

// By plane. Main thread only.
extern std::map<int, PlaneObjects> g_planeObjects;

// Of the plane that script commands work on.
PlaneObjects& GetCurrentPlaneObjects();

// Takes a record of one kind (key::Stands, say) out of the state map; below 0 all of the plane.
void RemovePlaneRecords(const char* kind, int plane, int number);

// Releases what lives on a plane.
void ReleasePlaneObjects(int plane);
