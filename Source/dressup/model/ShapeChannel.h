#pragma once

// The channels of collision shapes that a layered model treats in a way of their own. It keeps the last
// valid shapes of both when a key frame has none.
namespace ShapeChannel
{
constexpr int Standing = 10; // always set on the ground
constexpr int Body = 13;
constexpr int Count = 32;
} // namespace ShapeChannel

// Where CDressUpUnit::GetCollisionShapes looks; they can be joined.
namespace ShapeSource
{
constexpr int Motion = 1; // the key frame of the motion
constexpr int Parts = 2;  // the patterns that the parts show
} // namespace ShapeSource
