/*
 * Follows objects through the object manager, from registration over updates to deletion, by means
 * of a log. A CProbe writes its name when it is updated and the name with a tilde when it is
 * destroyed, and it can run a function of the test inside its update. RunFrame does one update and
 * both flushes and hands out what was logged. The expected lists therefore show order, number and
 * moment of the calls at once.
 */
#include "ui/ObjectManager.h"

#include "GameFixture.h"

#include <gmock/gmock.h>

#include <functional>
#include <string>
#include <vector>

using testing::ElementsAre;

namespace
{

// Says when it is updated and deleted, and does something of its own then.
class CProbe : public CObject
{
public:
    // The log is held by reference and must outlive the probe, whose destructor still writes into
    // it.
    CProbe(std::string name, std::vector<std::string>& log, std::function<void(CProbe&)> update = {})
        : m_name(std::move(name)), m_log(log), m_update(std::move(update))
    {
    }
    ~CProbe() override { m_log.push_back("~" + m_name); }

    void Update() override
    {
        // The function runs before the name is logged, so what it logs itself stands in front of
        // the name.
        if (m_update)
            m_update(*this);
        m_log.push_back(m_name);
    }

    using CObject::RunsAfter;

private:
    std::string m_name;
    std::vector<std::string>& m_log;
    std::function<void(CProbe&)> m_update;
};

class Object : public GameFixture
{
protected:
    ~Object() override { g_objectManager.reset(); } // its objects write into the log

    CProbe* Add(const std::string& name, std::function<void(CProbe&)> update = {})
    {
        return RegisterObject(std::make_unique<CProbe>(name, m_log, std::move(update)));
    }

    std::vector<std::string> RunFrame(std::uint32_t excludedLayers = 0)
    {
        m_log.clear();
        g_objectManager->Update(excludedLayers);
        // New objects join only after the update, so an object registered before a frame runs for
        // the first time in the next one. Released ones are deleted last.
        g_objectManager->FlushNewObjects();
        g_objectManager->FlushDeadObjects();
        return std::exchange(m_log, {});
    }

    std::vector<std::string> m_log;
};

} // namespace

TEST_F(Object, LivesFromTheNextUpdateToItsRelease)
{
    CProbe* const first = Add("first");
    Add("second")->m_nLayer = Layer::Battle;
    EXPECT_THAT(RunFrame(), ElementsAre());
    EXPECT_THAT(RunFrame(), ElementsAre("first", "second"));
    EXPECT_THAT(RunFrame(Layer::AnyScene), ElementsAre("first"));
    first->Release();
    first->Release();
    // The second Release changes nothing: there is one deletion, and no update comes before it.
    EXPECT_THAT(RunFrame(), ElementsAre("second", "~first"));
}

TEST_F(Object, IsUpdatedInOrderOfCreation)
{
    auto parent = std::make_unique<CProbe>("parent", m_log);
    Add("child");
    RegisterObject(std::move(parent));
    RunFrame();
    // The place in the order is taken at construction. The parent was built first, although it was
    // registered after the child.
    EXPECT_THAT(RunFrame(), ElementsAre("parent", "child"));
}

TEST_F(Object, ThatReleasedItselfInItsConstructorIsDeletedByTheManager)
{
    auto stillborn = std::make_unique<CProbe>("stillborn", m_log);
    stillborn->Release();
    // The caller gets null, but the manager has taken the object over and deletes it with the next
    // flush.
    EXPECT_EQ(RegisterObject(std::move(stillborn)), nullptr);
    EXPECT_THAT(RunFrame(), ElementsAre("~stillborn"));
}

TEST_F(Object, PointersTurnNullWithTheReleaseAndChildrenGoWithTheirParent)
{
    CProbe* const parent = Add("parent");
    CProbe* const child = g_objectManager->AddChildObject(*parent, std::make_unique<CProbe>("child", m_log));
    std::vector<CObjectPointer> pointers(3, parent);
    CObjectPointer toChild = child;
    // Erasing, growing and assigning copy or move the pointers in memory. Each of them must still
    // be known to its object, or the release would miss it.
    pointers.erase(pointers.begin() + 1);
    pointers.resize(100, parent);
    pointers[0] = toChild;
    pointers[0] = pointers[1];
    EXPECT_EQ(pointers[0], parent);

    parent->Release();
    EXPECT_THAT(pointers, testing::Each(testing::Eq(nullptr)));
    EXPECT_FALSE(toChild);
    EXPECT_TRUE(child->IsReleased());
    pointers[5] = CObjectPointer(parent);
    EXPECT_FALSE(pointers[5]);

    // Too late for another child.
    EXPECT_EQ(g_objectManager->AddChildObject(*parent, std::make_unique<CProbe>("late", m_log)), nullptr);
    // None of the three was ever updated. The rejected child is deleted by the manager like the
    // others.
    EXPECT_THAT(RunFrame(), testing::UnorderedElementsAre("~parent", "~child", "~late"));
}

TEST_F(Object, ParentSeesWhenItsLastChildIsGone)
{
    CProbe* const parent = Add("parent");
    std::vector<CProbe*> children;
    for (int i = 0; i < 50; ++i)
        children.push_back(MakeChild<CProbe>(*parent, "", m_log));
    for (CProbe* child : children)
    {
        EXPECT_TRUE(parent->HasChildren());
        child->Release();
    }
    EXPECT_FALSE(parent->HasChildren());
}

TEST_F(Object, ListsSurviveEveryChangeDuringTheUpdate)
{
    CObjectPointer victim;
    Add("killer", [&](CProbe& self) {
        self.Release();
        if (victim)
            victim->Release();
        // Both flushes are called in the middle of an update. The dead must stay in memory until
        // it is over, since this very function belongs to one of them.
        g_objectManager->FlushDeadObjects();
        g_objectManager->AddObjectNow(std::make_unique<CProbe>("now", m_log));
        for (int i = 0; i < 100; ++i)
            Add("later");
        g_objectManager->FlushNewObjects();
    });
    victim = Add("victim");
    Add("bystander");
    RunFrame();
    // An object added with AddObjectNow still runs in this update, behind the others. The 100
    // later ones run in the next frame: with bystander and now that makes 102.
    EXPECT_THAT(RunFrame(), ElementsAre("killer", "bystander", "now", "~killer", "~victim"));
    EXPECT_THAT(RunFrame(), testing::SizeIs(102));
}

TEST_F(Object, RunsAfterTheOneItBuildsOn)
{
    CProbe* owner = nullptr;
    const auto waits = [&](CProbe& self) {
        if (self.RunsAfter(*owner))
            m_log.push_back("waits");
    };
    Add("gauge", waits);
    owner = Add("owner");
    RunFrame();
    // The gauge was created first, so its first call comes too early: RunsAfter says true and has
    // it called again behind the owner. The new order is kept, so the next frame needs no second
    // call.
    EXPECT_THAT(RunFrame(), ElementsAre("waits", "gauge", "owner", "gauge"));
    EXPECT_THAT(RunFrame(), ElementsAre("owner", "gauge"));
}

TEST_F(Object, ThoseThatWaitForEachOtherBothRun)
{
    CProbe* a = nullptr;
    CProbe* b = nullptr;
    int runs = 0;
    // The pointer is taken by reference because b does not exist yet when a gets its function.
    // Only calls in which RunsAfter says false count as runs.
    const auto waitFor = [&](CProbe*& other) { return [&](CProbe& self) { runs += !self.RunsAfter(*other); }; };
    a = Add("a", waitFor(b));
    b = Add("b", waitFor(a));
    RunFrame();
    for (int frame = 1; frame <= 3; ++frame)
    {
        // Two objects that put each other off could go on forever; the bound on the log shows that
        // a frame ends.
        EXPECT_LE(RunFrame().size(), 32u);
        EXPECT_EQ(runs, 2 * frame);
    }
}

TEST_F(Object, NeedsNoManagerToGo)
{
    CProbe* const child = Add("child");
    {
        CProbe loose("loose", m_log);
        loose.AddChild(child);
        const CObjectPointer pointer = &loose;
        loose.Release();
        EXPECT_FALSE(pointer);
    }
    g_objectManager.reset();
    // The loose parent goes with its scope, but its child belongs to the manager and is deleted
    // with it.
    EXPECT_THAT(m_log, ElementsAre("~loose", "~child"));
    EXPECT_EQ(Add("nowhere"), nullptr);
}

TEST_F(Object, CopyStandsOnItsOwn)
{
    CProbe* const original = Add("original");
    original->m_nPriority = 7;
    const CObjectPointer pointer = original;
    CProbe* const copy = RegisterObject(std::make_unique<CProbe>(*original));
    EXPECT_EQ(copy->m_nPriority, 7);
    original->Release();
    EXPECT_FALSE(copy->IsReleased());
    EXPECT_THAT(RunFrame(), ElementsAre("~original"));
    // The copy took over name and priority, but neither the release nor the pointers to the
    // original.
    EXPECT_THAT(RunFrame(), ElementsAre("original"));
}
