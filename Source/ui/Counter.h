#pragma once

// How a value runs from its start to its end. Scripts and data files hold the numbers; those without a
// name run like Linear.
namespace CounterMode
{
enum : int
{
    Linear = 0,
    Accelerate = 1,  // slow first
    Decelerate = 2,  // fast first
    Cycle = 4,       // there and back on a cosine, for ever
    Bounce = 9,      // up to the end and back, then lower and lower
    BounceOnto = 10, // falls onto the end and bounces there
    Count = 11,
};
}

// A value on its way: `m_nStep` of `m_nLength` parts between two ends. Money and experience run on tracks
// too, so the products are made in 64 bits.
struct CCounterTrack
{
    int m_nLength = 1;
    int m_nStep = 1;
    int m_nSpeed = 0; // parts that the next step of a curved track covers
    int m_nFrom = 0;
    int m_nTo = 0;

    void SetRange(int length, int step, int from, int to);
};

// An eased value: nearly everything that moves, fades or counts on screen is one.
//
//     m_alpha.Start(CounterMode::Decelerate, 16, 0, 256);
//     m_alpha.Increment();                  // once a frame, as often as one likes
//     surface.DrawAll(target, x, y, DrawMode::Alpha, m_alpha.GetValue());
//
// It starts at its end with the value 0. A cycle never ends by itself; Finish stops it at its start value.
class CCounter
{
public:
    CCounter() = default;
    explicit CCounter(int value) { SetValue(value); }
    // At its end; Reset makes it run.
    CCounter(int mode, int from, int to, int steps);
    CCounter(const CCounter&) = default;
    CCounter& operator=(const CCounter&) = default;
    virtual ~CCounter() = default;

    // Runs for `frames` steps; 0 stands at the end at once, a negative count is one step. A mode from a file
    // may be anything.
    void Start(int mode, int frames, int from, int to);
    // The same from the present value.
    void StartTo(int mode, int frames, int to) { Start(mode, frames, GetValue(), to); }
    // Linear over at least one step.
    void SetRange(int length, int from, int to);
    // The value from now on.
    void SetValue(int value);

    virtual void Increment();
    virtual void Decrement();
    virtual int GetValue() const;
    // The value on the way from 0 to another end, and between any two.
    virtual int GetValueTo(int to) const;
    virtual int Interpolate(int from, int to) const;
    virtual bool IsAtStart() const;
    virtual bool IsAtEnd() const;

    void Reset();
    void Finish();

    int GetMode() const { return m_nMode; }
    int GetFrom() const { return m_track.m_nFrom; }
    int GetTo() const { return m_track.m_nTo; }
    int GetStep() const { return m_track.m_nStep; }
    int GetLength() const { return m_track.m_nLength; }

    static int CalcLinear(const CCounterTrack& track);
    static int CalcSineEase(const CCounterTrack& track);

protected:
    int m_nMode = CounterMode::Linear;
    CCounterTrack m_track;
};

// From one value to the other and back, for ever.
CCounter MakePulse(int period, int from, int to);

// Values of the modes Cycle, Bounce and BounceOnto at any place of any way.
int CalcEaseInOut(int position, int total, int from, int to);
int CalcBounce(int position, int total, int from, int to);
int CalcBounceEase(int position, int total, int from, int to);
