#pragma once

// Fills the tables of battle/object/WorkTable.h. Once at start-up; more often does no harm.
void SignUpWorks();

// Which work plays an event type, by family.
void SignUpBodyWorks();
void SignUpFightWorks();
void SignUpShowWorks();

// What an object does with the works of each kind: any object, and a unit or what acts for one.
void SignUpObjectKinds();
void SignUpUnitKinds();

// Both for the multi-lock.
void SignUpMultiLock();
