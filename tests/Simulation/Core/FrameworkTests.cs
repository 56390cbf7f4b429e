/*
 * Checks four parts of the framework that work without a core: timers, entities with components,
 * events and state machines. Callbacks, components and states append a line to the shared list
 * _seen, and each test compares that list with the exact order it expects. Several callbacks
 * change the object that is calling them, because those moments depend on how it walks its own
 * lists.
 */
namespace Hexmarch.Tests;

using Core;
using global::Core.Entity;
using global::Core.Utils;

public class FrameworkTests
{
    /// <summary>
    /// The test runner creates a new instance for each test, so the list starts empty.
    /// </summary>
    private readonly List<string> _seen = [];

    [Fact]
    public void TimersWaitRepeatCatchUpAndMayScheduleAndCancelInTheirOwnCallbacks()
    {
        var timers = new TimerManager();
        var step = 0;
        // The prefix is the number of the Update call, counted on through the whole test, so a
        // line shows in which step a callback ran.
        void Say(string what) => _seen.Add($"{step} {what}");
        void Run(params float[] steps)
        {
            foreach (var time in steps)
            {
                step++;
                timers.Update(time);
            }
        }

        // Ids differ between managers too, so an id of one cannot hit a timer of another.
        Assert.NotEqual(timers.Delay(1, () => Say("once")), new TimerManager().Delay(1, () => { }));
        // The sums are 0.4, 0.8 and 1.2, so a delay of 1 fires in step 3, and once.
        Run(0.4f, 0.4f, 0.4f, 0.4f);
        Assert.Equal(["3 once"], _seen);
        _seen.Clear();

        // Declared before the loop so that the callback can read its own id.
        var self = 0;
        // Step 5 lasts 1.6 s and catches up on the ticks at 0.5, 1.0 and 1.5. The fourth is due at
        // 2.0 and comes in step 7, at 2.1, where the loop cancels itself.
        self = timers.Loop(
            0.5f,
            count =>
            {
                Say($"tick {count}");
                if (count == 2)
                    timers.Delay(0, () => Say("soon"));
                if (count == 4)
                    timers.Cancel(self);
            }
        );
        // An interval of 0 means one call per step, however long the step. The limit of 2 is used
        // up in steps 7 and 8, so step 9 adds nothing.
        var paused = timers.Loop(0, () => Say("every step"), 2);
        timers.Pause(paused);
        Run(1.6f, 0.1f);
        timers.Resume(paused);
        Run(0.4f, 0.1f, 5);
        Assert.Equal(["5 tick 1", "5 tick 2", "5 tick 3", "6 soon", "7 every step", "7 tick 4", "8 every step"], _seen);

        _seen.Clear();
        // Newer timers run first, so the one below clears the list before this one has its turn.
        timers.Loop(0, () => Say("never"));
        timers.Loop(
            0,
            () =>
            {
                Say("clears");
                timers.Clear();
            }
        );
        Run(1, 1);
        Assert.Equal(["10 clears"], _seen);
    }

    [Fact]
    public void EntitiesAreReusedWithNewIdsAndNotifyTheirComponentsOnce()
    {
        var world = new EntityWorld();
        var ids = new HashSet<int>();
        var first = world.CreateEntity("first", "troop");
        for (var round = 0; round < 100; round++)
        {
            var entity = round == 0 ? first : world.CreateEntity("again", "troop");
            Assert.Same(first, entity);
            // The object is the same in each round but its id is new, so an id kept from an
            // earlier round does not match it.
            Assert.True(ids.Add(entity.Id));
            _seen.Clear();
            entity.AddComponent(new LoggingComponent(_seen));
            // The refused component gets no call: the expected list holds a single "init".
            Assert.Throws<InvalidOperationException>(() => entity.AddComponent(new LoggingComponent(_seen)));
            entity.SetActive(false);
            entity.SetActive(true);
            if (round % 2 == 0)
                entity.Destroy();
            else
                world.RemoveEntity(entity);
            // The entity is already gone by one of the two ways above; removing it again must not
            // notify a second time.
            world.RemoveEntity(entity);
            Assert.Equal(["init", "enable", "disable", "enable", "disable", "destroy"], _seen);
            Assert.Equal((0, 0), (world.Count, world.GetEntitiesByTag("troop").Count));
        }

        var one = world.CreateEntity(tag: "a");
        var two = world.CreateEntity(tag: "a");
        Assert.NotSame(one, two);
        // Ids are counted across worlds, not from the start in each.
        Assert.True(new EntityWorld().CreateEntity().Id > two.Id);
        two.AddComponent(new LoggingComponent(_seen));
        world.SetEntityTag(one, "b");
        Assert.Same(two, world.GetEntityByTag("a"));
        Assert.Equal([two], world.GetEntitiesWithComponent<LoggingComponent>());
        world.Clear();
        Assert.Equal(0, world.Count);
    }

    [Fact]
    public void EventsCallMatchingListenersInReverseOrder()
    {
        var events = new EventDispatcher();
        void Twice(int n) => _seen.Add($"twice {n}");
        events.On("hit", () => _seen.Add("nothing"));
        events.On("hit", Twice);
        events.On("hit", Twice);
        events.On(
            "hit",
            (int n) =>
            {
                _seen.Add($"once {n}");
                // A listener added during an event waits for the next one, so no "late 7" appears.
                events.On("hit", (int late) => _seen.Add($"late {late}"));
            }
        );
        events.On("hit", (string text) => _seen.Add(text));
        events.On("hit", (object anything) => _seen.Add($"any {anything}"));
        // Twice was added two times and Off takes away one of them, so it is still heard once.
        events.Off("hit", Twice);
        // An int reaches the listeners for int and object, but not those for string or without a
        // parameter.
        events.Emit("hit", 7);
        Assert.Equal(["any 7", "once 7", "twice 7"], _seen);
        events.OffAll("hit");
        events.Emit("hit", 7);
        Assert.Equal(3, _seen.Count);
    }

    [Fact]
    public void AStateMachineExitsEntersAndNotifies()
    {
        var machine = new FSM<string, FrameworkTests>(this);
        machine.OnStateChanged += (from, to) => _seen.Add($"{from ?? "-"} > {to}");
        machine.AddState("sleep", new LoggingState("sleep"));
        machine.AddState("march", new LoggingState("march"));
        machine.ChangeState("sleep");
        // Changing to the current state does nothing: no exit, enter or notice.
        machine.ChangeState("sleep");
        machine.ChangeState("march");
        machine.RemoveState("march");
        // The current state has just been removed, so nothing is updated. The next change still
        // names "march" as the state it comes from.
        machine.Update(1);
        machine.ChangeState("sleep");
        machine.Update(1);
        Assert.Equal(
            "enter sleep, - > sleep, exit sleep, enter march, sleep > march, exit march, enter sleep, march > sleep, update sleep",
            string.Join(", ", _seen)
        );
        Assert.Equal(
            "State 'march' not found",
            Assert.Throws<KeyNotFoundException>(() => machine.ChangeState("march")).Message
        );
    }

    /// <summary>
    /// Owner is the test passed to the machine, which is how the states reach its list.
    /// </summary>
    private sealed class LoggingState(string name) : StateBase<FrameworkTests>
    {
        public override void OnEnter() => Owner._seen.Add($"enter {name}");

        public override void OnUpdate(float deltaTime) => Owner._seen.Add($"update {name}");

        public override void OnExit() => Owner._seen.Add($"exit {name}");
    }

    private sealed class LoggingComponent(List<string> seen) : ComponentBase
    {
        public override void OnInit() => seen.Add("init");

        public override void OnEnable() => seen.Add("enable");

        public override void OnDisable() => seen.Add("disable");

        public override void OnDestroy() => seen.Add("destroy");
    }
}
