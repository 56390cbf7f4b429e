/*
 * Checks how a core registers, orders, injects, starts and destroys its modules, and how
 * CoreManager keeps several cores. The nested modules write each call they get into the Lines of
 * their LoggingCore, so a test compares one joined text with the expected order. Their priorities
 * and dependencies are chosen to pull against each other, so changing one changes the expected
 * texts. Messages of the framework itself are caught by the log capture, which lives as long as
 * one test.
 */
namespace Hexmarch.Tests;

using Core;

public sealed class CoreTests : IDisposable
{
    private readonly LogCapture _log = new();

    public void Dispose() => _log.Dispose();

    [Fact]
    public void ModulesStartAfterTheirDependenciesInQueueOrder()
    {
        var core = new LoggingCore();
        core.RegisterModule(new Rules());
        // Registering the same type again adds nothing: Rules and its dependencies are logged
        // once.
        core.RegisterModule(new Rules());
        core.RegisterModule(new Map());
        core.Initialize();
        core.Update(0.1f);
        core.Pause();
        // The core is paused, so this step reaches no module and the expected text holds a single
        // update for each.
        core.Update(0.1f);
        core.Destroy();

        // Rules has the lowest priority number, but starts after its dependencies and after Map, which was queued
        // earlier.
        Assert.Equal(
            "register Clock, register Maths, register Troops, register Rules, register Map, init core, "
                + "init Clock, init Maths, init Map, init Troops, init Rules, "
                + "update Clock, update Maths, update Map, update Troops, update Rules, "
                + "destroy core, destroy Rules, destroy Troops, destroy Map, destroy Maths, destroy Clock",
            string.Join(", ", core.Lines)
        );
        Assert.Empty(_log.Lines);
    }

    [Fact]
    public void ASharedModuleIsInjectedButNotStartedOrDestroyed()
    {
        var owner = new LoggingCore();
        owner.RegisterModule(new Troops());
        owner.Initialize();
        var troops = owner.GetModule<Troops>()!;

        var guest = new LoggingCore();
        // The running Troops brings its Clock along: the guest has to create Maths for Rules, but
        // no second Clock.
        guest.RegisterSharedModule(troops);
        var rules = guest.RegisterModule(new Rules());
        guest.Initialize();
        // The shared module points to the guest until the guest is destroyed, then to its owner
        // again. Had the guest started or destroyed it, the call would therefore stand in
        // guest.Lines.
        Assert.Same(guest, troops.Core);
        guest.Destroy();

        Assert.Same(owner, troops.Core);
        Assert.Same(troops, rules.Troops);
        Assert.Same(troops.Clock, rules.Clock);
        Assert.Equal(
            "register Maths, register Rules, init core, init Maths, init Rules, destroy core, destroy Rules, destroy Maths",
            string.Join(", ", guest.Lines)
        );
        Assert.Same(troops, owner.GetModule<Troops>());
    }

    [Fact]
    public void CircularAndMissingDependenciesAreLoggedAndModulesStillStart()
    {
        var core = new LoggingCore();
        // Hen needs Egg and Egg needs Hen, so neither can go first. Registering Hen creates Egg as
        // well.
        core.RegisterModule(new Hen());
        core.RegisterModule(new Lost());
        core.Initialize();

        Assert.Equal(
            [
                "[ModuleContainer] Failed to auto-register dependency 'INobody': Cannot dynamically create an instance of type 'Hexmarch.Tests.CoreTests+INobody'. Reason: Cannot create an instance of an interface.",
                "[ModuleContainer] Circular dependency detected in modules: Egg, Hen",
                "[ModuleContainer] Failed to inject dependencies for 'Lost': Required dependency 'INobody' not found for module 'Lost'",
            ],
            _log.Texts
        );
        // Both ends of the circle are injected all the same. Lost is in no circle and starts
        // first; Hen and Egg follow by priority, 1 before 2.
        Assert.Same(core.GetModule<Hen>(), core.GetModule<Egg>()!.Hen);
        Assert.EndsWith("init core, init Lost, init Hen, init Egg", string.Join(", ", core.Lines));
        Assert.Throws<ArgumentException>("moduleType", () => new DependsOnAttribute(typeof(string)));
        Errors.Expect("[ModuleContainer]");
    }

    [Fact]
    public void TheRegistryDrivesItsCoresAndRemovesDestroyedOnes()
    {
        var gone = new List<Core?>();
        CoreManager.OnCoreDestroyed += gone.Add;
        try
        {
            var first = CoreManager.CreateMain("match");
            var second = CoreManager.Create("match");
            // Resuming does not start a core that was never initialised.
            CoreManager.ResumeAll();
            Assert.False(first.Running);
            CoreManager.InitializeAll();
            Assert.True(second.Running);
            // Two cores may share a name; the lookup returns the one created first.
            Assert.Same(first, CoreManager.Get("match"));
            Assert.Null(CoreManager.GetAt(2));

            // This core was made without the manager, yet its end is announced too. DestroyAll
            // then goes from the newest core to the oldest, which gives stranger, second, first.
            var stranger = new Core();
            stranger.Destroy();
            CoreManager.DestroyAll();
            Assert.Equal([stranger, second, first], gone);
            Assert.Null(CoreManager.Main);
            Assert.Equal(0, CoreManager.Count);
        }
        finally
        {
            // The registry is static and would carry its cores into other tests if an assertion
            // failed above.
            CoreManager.Reset();
        }
    }

    /// <summary>A core that logs the calls of its modules.</summary>
    private sealed class LoggingCore : Core
    {
        public readonly List<string> Lines = [];

        protected override void OnInit() => Lines.Add("init core");

        protected override void OnDestroy() => Lines.Add("destroy core");
    }

    private abstract class LoggingModule : ModuleBase
    {
        public override void OnRegister() => Note("register");

        public override void OnInit() => Note("init");

        public override void OnUpdate(float deltaTime) => Note("update");

        public override void OnDestroy() => Note("destroy");

        /// <summary>
        /// The cast means that these modules can only be registered in a LoggingCore.
        /// </summary>
        private void Note(string what) => ((LoggingCore)Core).Lines.Add($"{what} {Key}");
    }

    private sealed class Clock : LoggingModule
    {
        public override int Priority => 5;
    }

    private sealed class Maths : LoggingModule
    {
        public override int Priority => 20;
    }

    private sealed class Map : LoggingModule
    {
        public override int Priority => 30;
    }

    /// <summary>
    /// Priority 10 alone would put it before Maths and Map, but it is not ready until Clock has
    /// been placed, so it queues behind both.
    /// </summary>
    private sealed class Troops : LoggingModule
    {
        [Inject]
        public readonly Clock Clock = null!;
        public override int Priority => 10;
    }

    /// <summary>
    /// Names its dependencies in both ways: Maths by attribute, Troops by injection, and Clock by
    /// both, which still creates only one Clock.
    /// </summary>
    [DependsOn(typeof(Clock)), DependsOn(typeof(Maths))]
    private sealed class Rules : LoggingModule
    {
        [Inject]
        public readonly Troops Troops = null!;

        [Inject]
        public readonly Clock Clock = null!;
        public override int Priority => 1;
    }

    private sealed class Hen : LoggingModule
    {
        [Inject]
        public readonly Egg Egg = null!;
        public override int Priority => 1;
    }

    private sealed class Egg : LoggingModule
    {
        [Inject]
        public readonly Hen Hen = null!;
        public override int Priority => 2;
    }

    private interface INobody : IModule;

    /// <summary>
    /// Its dependency is an interface that nothing implements, so the field stays null while the
    /// module itself still starts.
    /// </summary>
    private sealed class Lost : LoggingModule
    {
        [Inject]
        public readonly INobody Nobody = null!;
    }
}
