#pragma once

// Speech balloons and choices in balloons; notices and objectives.
void AddBalloonCommands();
void AddNoticeCommands();

// For the scene, when the figures are back that the balloons point at.
void RebuildBalloons();
