#pragma once

// Small sums with whole degrees and whole numbers.

// Between two directions, 0 to 180.
int GetAngleDifference(int a, int b);

// The way of the shortest turn: 1 towards growing angles, -1 the other way, 0 for none.
int GetTurnSign(int start, int end);

// The digit of a number as it is written, counted from the right; a minus sign reads as 0. In front of the number
// there are zeros with `keepsZeros`, else -1.
int GetDecimalDigit(int number, int position, bool keepsZeros);
