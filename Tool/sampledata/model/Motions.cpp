/*
 * Reads named poses and motions from the Motions folder and builds motion files from them. A
 * Reader first sorts the lines into settings, which belong to a pose, to one key, to all keys of a
 * motion or to its air layer. Only when Finish builds the motions are they applied, to a fresh
 * Pose for each key, and solved into one record for each skeleton column. ListMotionsByKind then
 * gives the file names in the form that units hold.
 */
#include "sampledata/model/Motions.h"

#include "dressup/model/DressUpMotion.h"
#include "sampledata/formats/ModelFiles.h"
#include "sampledata/model/Pose.h"
#include "sampledata/sprite/Sprite.h"

#include <algorithm>
#include <map>

namespace sampledata
{

namespace
{

// What a pose or a key says, from the word that its settings begin with.
using Settings = std::vector<SpriteLine>;

SpriteLine TakeRest(const SpriteLine& line, SpriteWords& words)
{
    // The place goes along, so that an error found later, while the motion is built, can still
    // name its line.
    SpriteLine rest{line.place, {}};
    while (!words.IsAtEnd())
        rest.words.push_back(words.Word("a word"));
    return rest;
}

// A key that is like both of its neighbours, or like the one before at the end, says nothing.
void DropRepeats(MotionTrack& track)
{
    const std::vector<MotionTrack::Key> all = std::move(track.keys);
    track.keys.clear();
    for (std::size_t i = 0; i < all.size(); ++i)
    {
        // Of the keys A A A B B the first, third and fourth stay; the third marks when the change
        // to B begins. The last key counts as like its missing neighbour, so it stays only if it
        // differs from the one before or is the only one.
        const bool isLikeNext = i + 1 == all.size() || all[i].layers == all[i + 1].layers;
        if (i == 0 || all[i].layers != all[i - 1].layers || !isLikeNext)
            track.keys.push_back(all[i]);
    }
}

// Settings are merely stored while reading, so a key may use a pose that is defined after it.
class Reader
{
public:
    explicit Reader(const Sources& sources) : m_skeleton(ReadSkeleton(sources))
    {
        for (const SpriteLine& line : ReadFolder(sources, "Motions"))
            Read(line);
    }

    std::vector<MotionSource> Finish()
    {
        std::vector<MotionSource> motions;
        for (const Draft& draft : m_drafts)
            motions.push_back(Build(draft));
        return motions;
    }

private:
    struct Draft
    {
        SpriteLine head;
        MotionSource motion;
        Settings forAll; // after every key
        Settings inAir;  // and after that, in layer 1
        // By time, so Build meets them in rising order.
        std::map<int, Settings> keys;
    };

    using Shapes = std::vector<collision::CShapeList>;

    // A line that begins with no word of ours goes on with the pose or key before it.
    void Read(const SpriteLine& line)
    {
        SpriteWords words(line);
        if (words.Take("motion"))
            StartMotion(line, words);
        else if (words.Take("pose"))
            m_current = &StartPose(words);
        else if (words.Take("key"))
            m_current = &StartKey(words);
        else if (words.Take("air"))
            m_current = &GetDraft(words).inAir;
        else if (!m_current)
            line.Fail("this belongs to a pose or a motion");
        // Words left over on the opening line are settings too, so a pose or key can be given in a
        // single line. A line that goes on with the one before is stored whole.
        m_current->push_back(TakeRest(line, words));
    }

    Settings& StartPose(SpriteWords& words)
    {
        const auto [pose, isNew] = m_poses.try_emplace(words.Word("the name"));
        if (!isNew)
            words.Fail("a pose of that name is there already");
        return pose->second;
    }

    void StartMotion(const SpriteLine& line, SpriteWords& words)
    {
        MotionSource motion;
        motion.group = words.Integer("the group");
        motion.number = words.Integer("the number");
        motion.name = words.Word("the name");
        motion.fileName = MakeMotionFileName(Skeleton::kModelType, motion.group, motion.number);
        // Kinds serve as indexes in ListMotionsByKind, so none may be negative.
        for (const bool hasKinds = words.Take("for"); hasKinds && words.IsNumberNext();)
            motion.kinds.push_back(std::max(words.Integer("the kind"), 0));
        for (const Draft& other : m_drafts)
        {
            if (other.motion.name == motion.name || other.motion.fileName == motion.fileName)
                words.Fail("name or numbers are taken at " + other.head.place);
        }
        // Growing the vector may move the drafts, so m_current has to be set after this and not
        // before.
        m_drafts.push_back({line, std::move(motion), {}, {}, {}});
        m_current = &m_drafts.back().forAll;
    }

    Draft& GetDraft(SpriteWords& words)
    {
        if (m_drafts.empty())
            words.Fail("this belongs to a motion");
        return m_drafts.back();
    }

    Settings& StartKey(SpriteWords& words)
    {
        std::map<int, Settings>& keys = GetDraft(words).keys;
        const int time = words.Integer("the time");
        // Times of 1, 5, 9 pass, while 1, 5, 5 fails. Build relies on the order when it takes the
        // last time as the length.
        if (keys.empty() ? time != 1 : time <= keys.rbegin()->first)
            words.Fail("keys begin at time 1 and follow each other");
        return keys[time];
    }

    void Apply(const Settings& settings, Pose& pose, Shapes& shapes, int depth = 0) const
    {
        // A pose that leads back to itself would recurse without end, so nesting stops at this
        // depth.
        constexpr int kDeepest = 20;
        for (const SpriteLine& line : settings)
        {
            // Settings work in order, so a key can start with a pose and then change parts of it.
            // The word shape is tried first, then the names of poses, and anything else must be a
            // column; a pose therefore hides a column of the same name.
            for (SpriteWords words(line); !words.IsAtEnd();)
            {
                if (words.Take("shape"))
                {
                    ReadChannel(words, shapes);
                }
                else if (const auto named = m_poses.find(words.Peek()); named != m_poses.end())
                {
                    if (depth == kDeepest)
                        words.Fail("the pose uses itself");
                    words.Take(named->first);
                    Apply(named->second, pose, shapes, depth + 1);
                }
                else
                {
                    pose.Read(m_skeleton.Take(words), words);
                }
            }
        }
    }

    static void ReadChannel(SpriteWords& words, Shapes& shapes)
    {
        const int channel = words.Integer("the channel");
        if (channel < 0 || channel >= ShapeChannel::Count)
            words.Fail("channels go from 0 to 31");
        // Clearing first leaves one shape in the channel, the one set last, so a key can replace
        // the shape of a pose that it uses.
        shapes[channel].Clear();
        shapes[channel].Add(ReadShape(words));
    }

    MotionSource Build(const Draft& draft) const
    {
        if (draft.keys.empty())
            draft.head.Fail("the motion has no keys");
        MotionSource motion = draft.motion;
        std::vector<MotionTrack>& tracks = motion.file.tracks;
        tracks.resize(m_skeleton.columns.size());
        for (const auto& [time, settings] : draft.keys)
        {
            // Each key starts from the skeleton at rest and not from the key before, so it must
            // state everything that differs from rest.
            Pose pose(m_skeleton);
            Shapes shapes(ShapeChannel::Count);
            // Solve leaves the pose as it is, so after layer 0 the same pose can take the air
            // settings and be solved again for layer 1.
            const auto addLayer = [&] {
                const std::vector<MOTIONKEY> records = pose.Solve();
                for (std::size_t column = 0; column < tracks.size(); ++column)
                    tracks[column].At(time).layers.push_back(records[column]);
            };
            Apply(settings, pose, shapes);
            Apply(draft.forAll, pose, shapes);
            addLayer();
            motion.file.timeline.shapeKeys[time] = shapes;
            if (!draft.inAir.empty())
            {
                Apply(draft.inAir, pose, shapes);
                addLayer();
            }
            motion.keyTimes.push_back(time);
        }
        std::ranges::for_each(tracks, DropRepeats);
        // Keys at 1, 5 and 9 give a length of 9. keyTimes keeps all three, even where DropRepeats
        // has taken a key out of the tracks, so places in it do not shift.
        motion.length = motion.file.timeline.length = motion.keyTimes.back();
        return motion;
    }

    Skeleton m_skeleton;
    std::map<std::string, Settings, std::less<>> m_poses;
    std::vector<Draft> m_drafts;
    Settings* m_current = nullptr;
};

} // namespace

std::vector<MotionSource> ReadMotions(const Sources& sources)
{
    return Reader(sources).Finish();
}

std::vector<std::string> ListMotionsByKind(const std::vector<MotionSource>& motions)
{
    std::vector<std::string> names;
    for (const MotionSource& motion : motions)
    {
        for (const int kind : motion.kinds)
        {
            // The list grows to fit: kinds 0 and 3 give four names, of which 1 and 2 are empty. If
            // two motions claim a kind, the later one in the sources wins.
            names.resize(std::max<std::size_t>(names.size(), kind + 1));
            names[kind] = motion.fileName;
        }
    }
    return names;
}

void WriteMotions(const Sources& sources, Content& content)
{
    for (const MotionSource& motion : ReadMotions(sources))
        content.Add(archive::kSprite, motion.fileName, WriteMotionFile(motion.file));
}

} // namespace sampledata
