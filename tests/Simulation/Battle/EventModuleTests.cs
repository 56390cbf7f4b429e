/*
 * Checks that timed, message and condition events fire in the same frames on every peer, and that
 * events which set each other off come to an end. Peer is both a module of its own core and the
 * handler of its EventModule. Its Play with frame numbers advances the core, which calls the Play
 * without arguments once a frame; that ticks the events, and these call back into the handler
 * methods. The handlers write to Log, on which the tests rely.
 */
namespace Hexmarch.Tests;

using global::Core;
using global::Core.Basics;
using global::Core.Defines;
using global::Game.Defines;

public class EventModuleTests
{
    /// <summary>
    /// Frames last 200 ms, so an event fires in the first frame at or after its due time. The
    /// periodic one is due at 700 and 1400 and fires at 800 and 1400: its second time is not
    /// counted from the late first firing. The disabled event never shows up.
    /// </summary>
    private static readonly EventDefine[] Map =
    [
        new()
        {
            Id = 1,
            TriggerType = EventTriggerType.Time,
            TimeMode = TimeTriggerMode.Delay,
            TimeDelay = 1000,
            Text = "Hold on",
        },
        new()
        {
            Id = 2,
            TriggerType = EventTriggerType.Time,
            TimeMode = TimeTriggerMode.Periodic,
            TimeDelay = 700,
            RepeatCount = 2,
        },
        new()
        {
            Id = 3,
            TriggerType = EventTriggerType.Time,
            TimeMode = TimeTriggerMode.OneShot,
            TimeAbsolute = 1500,
        },
        new()
        {
            Id = 4,
            TriggerType = EventTriggerType.Message,
            MessageEvent = MessageEvent.Skill,
        },
        new()
        {
            Id = 5,
            TriggerType = EventTriggerType.Condition,
            ConditionCheckInterval = 400,
        },
        new() { Id = 6, Enabled = false },
    ];

    [Fact]
    public void EveryPeerSeesTheSameEventsInTheSameFrames()
    {
        var quick = new Peer(Map);
        var slow = new Peer(Map);
        for (var frame = 1; frame <= 15; frame++)
            quick.Play(frame);
        // The other peer catches up in one batch.
        slow.Play([.. Enumerable.Range(1, 15)]);

        Assert.Equal(
            "800 does 2, 1000 says Hold on, 1000 does 1, 1400 does 2, 1600 does 3, 1600 does 4, 2000 does 5",
            string.Join(", ", quick.Log)
        );
        Assert.Equal(quick.Log, slow.Log);
        // Only the periodic event, which has used up its two repeats, is reported as completed.
        Assert.Equal([2], quick.Events.GetCompletedDefineIds());
    }

    [Fact]
    public void ACycleOfMessageEventsTerminates()
    {
        EventDefine Ring(int id, int repeat) =>
            new()
            {
                Id = id,
                TriggerType = EventTriggerType.Message,
                MessageEvent = MessageEvent.Die,
                RepeatCount = repeat,
            };
        var thrice = new Peer([Ring(1, repeat: 3)]) { Answers = MessageEvent.Die };
        var endless = new Peer([Ring(1, repeat: 0)]) { Answers = MessageEvent.Die };
        // Each event sets off both, which the depth alone would hardly limit.
        var growing = new Peer([Ring(1, repeat: 0), Ring(2, repeat: 0)]) { Answers = MessageEvent.Die };
        foreach (var peer in new[] { thrice, endless, growing })
        {
            peer.Play(1);
            peer.Send(MessageEvent.Die);
        }
        // The first ring stops after its 3 repeats. Repeat 0 sets no such limit, so a single event
        // is stopped at 64 nested actions, and two events that set off each other at 100 actions
        // in all.
        Assert.Equal((3, 64, 100), (thrice.Log.Count, endless.Log.Count, growing.Log.Count));

        // No event has ended by it.
        growing.Play(2);
        growing.Send(MessageEvent.Die);
        // The events still answer, but just 10 more actions run in this frame.
        Assert.Equal(110, growing.Log.Count);

        // A peer that has lost its line plays the match again from the start.
        growing.Start([Ring(1, repeat: 0), Ring(2, repeat: 0)]);
        // Start does not clear Log, so the full 100 actions of the fresh match are added to the
        // 110 before.
        growing.Play(3);
        growing.Send(MessageEvent.Die);
        Assert.Equal(210, growing.Log.Count);
    }

    /// <summary>One peer of a match in which a skill is cast at 1600 and a condition holds from 1900 on.</summary>
    private sealed class Peer : LogicModule, IEventHandler
    {
        private readonly global::Core.Core _core = new("peer");
        public readonly List<string> Log = [];
        public readonly EventModule Events;
        public MessageEvent? Answers;

        public Peer(EventDefine[] map)
        {
            Events = _core.RegisterModule(new EventModule());
            _core.RegisterModule(this);
            _core.Initialize();
            Start(map);
        }

        public void Start(EventDefine[] map)
        {
            // Initialising again drops the state of an earlier match, including the limit already
            // used up. The handler and the events are therefore set after it.
            Events.OnInit();
            Events.BindHandler(this);
            foreach (var define in map)
                Events.Register(define);
        }

        public void Play(params int[] frames)
        {
            foreach (var frame in frames)
                _frameModule!.AdvanceFrameDirectly(frame, []);
        }

        public void Send(MessageEvent message) =>
            Events.HandleMessage((byte)message, new Unit(), new EventMessage { Event = message });

        public override string HandleAction(object?[] data) => "";

        public override void Play()
        {
            // Ticking comes before the skill message, which is why event 3 precedes event 4 at
            // 1600.
            Events.Tick();
            if (_frameModule!.GameTime == 1600)
                Send(MessageEvent.Skill);
        }

        public bool? MatchMessage(EventTask task, EventDefine define, CoreData entity, EventMessage message) => true;

        /// <summary>
        /// The first frame that meets this is at 2000.
        /// </summary>
        public bool? EvaluateCondition(EventTask task, EventDefine define) => _frameModule!.GameTime >= 1900;

        public void HandleText(EventTask task, EventDefine define) =>
            Log.Add($"{_frameModule!.GameTime} says {define.Text}");

        public bool ExecuteAction(EventTask task, EventDefine define, object?[]? actionParams)
        {
            // The entry is written before the answer is sent, so nested actions follow their cause
            // in the log. Send leads back into this method, which forms the cycle.
            Log.Add($"{_frameModule!.GameTime} does {define.Id}");
            if (Answers is { } message)
                Send(message);
            return true;
        }
    }
}
