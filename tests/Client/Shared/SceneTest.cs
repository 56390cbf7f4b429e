/*
 * Gives each scene test a running stage, the content folder, a handful of small templates and
 * services in their starting state, and takes all of it down again afterwards. Derived tests
 * create fighters through the element service and move time on with Run, which steps clock and
 * stage together. Services, clock and terrain outlive a single test, so they are reset both before
 * and after it.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using System.Text;
using Game;
using Hexmarch.Engine;
using Hexmarch.Engine.Entities;
using Kiv;

/// <summary>A stage without a window, with the game's templates, a few of the tests' own, and fresh services.</summary>
public abstract class SceneTest : IDisposable
{
    protected const float FrameTime = 0.02f;

    private static readonly Dictionary<string, string> OwnTemplates = new()
    {
        ["Scenes/nothing"] = "<Scene />",
        ["Elements/Test/fighter"] = """<Object Active="false"><Fighter destroyTime="1" /></Object>""",
        ["Logics/test"] = "<Object><BaseLogic /></Object>",
        ["Covers/TestRug"] = "<Object />",
        ["Base/Overlay/Item/test"] = "<Object><OverlayItem /></Object>",
        ["Base/Overlay/Text/test"] = "<Object><OverlayText /></Object>",
        ["Effects/Skill/testBeam"] =
            """<Object><LaserEffect projectile="#line" /><Object Id="line"><Ribbon /></Object></Object>""",
        ["Effects/Skill/testWarp"] = "<Object><WarpEffect /></Object>",
        ["Effects/Buff/testGrowth"] = """<Object><BuffEffect material="owner" scaleMultiplier="2" /></Object>""",
    };

    protected SceneTest()
    {
        Stage.Begin();
        Resources.AddFolder(Machine.ContentFolder);
        var bundle = new BundleFile();
        foreach (var (name, text) in OwnTemplates)
            bundle.Add($"templates/{name}.xml", Encoding.UTF8.GetBytes(text));
        Resources.AddBundle(bundle);
        ResetServices();
    }

    /// <summary>
    /// The initializer runs before the constructor's body, so messages from setting up the stage
    /// are caught too.
    /// </summary>
    protected LogCapture Log { get; } = PlatformLog.Capture();
    protected static EntityWorld World => ObjectService.EntityWorld;

    public virtual void Dispose()
    {
        Stage.End();
        ResetServices();
        Resources.Clear();
        Log.Dispose();
        GC.SuppressFinalize(this);
    }

    /// <summary>Lets frames pass; the match's clock runs with them.</summary>
    protected static void Run(float seconds, Action? eachFrame = null)
    {
        // The time is rounded to whole frames of 20 milliseconds: 0.7 seconds are 35 frames, and 0
        // seconds are none. In each frame the clock moves first, then the stage, so the callback
        // sees the result of both.
        for (var frame = 0; frame < MathF.Round(seconds / FrameTime); frame++)
        {
            Global.gameTime += (int)MathF.Round(FrameTime * 1000);
            Stage.Step(FrameTime);
            eachFrame?.Invoke();
        }
    }

    protected static void EndScene()
    {
        Scenes.Open("nothing");
        // Lets one frame pass, so that the change of scene can take effect before the test looks
        // at it.
        Run(FrameTime);
    }

    protected static Fighter MakeFighter(Vector3 position = default) =>
        ElementService.single.MakeElement<Fighter>("Test", "fighter", position, Quaternion.Identity)!;

    /// <summary>
    /// A distance that is not a number fails too, since no comparison with it holds.
    /// </summary>
    protected static void AssertNear(Vector3 expected, Vector3 actual, float within = 0.001f) =>
        Assert.True(Vector3.Distance(expected, actual) <= within, $"expected {expected}, but it is {actual}");

    private static void ResetServices()
    {
        GameService[] services =
        [
            ObjectService.single,
            CacheService.single,
            ElementService.single,
            AiLogicService.single,
            EngineService.single,
            EventService.single,
            OverlayService.single,
            LogService.single,
            RelationService.single,
        ];
        foreach (var service in services)
            service.OnDestroy();
        Global.gameTime = 0;
        // Without this, the slope set by one test would still lift the cells of the next.
        TerrainHeight.Provider = null;
    }
}
