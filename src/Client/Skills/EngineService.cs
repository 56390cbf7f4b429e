namespace Kiv;

using System.Numerics;
using global::Core.Defines;
using Hexmarch.Engine;

/// <summary>
/// Makes the engine that shows one cast. The skill's plan chooses its class; its object is pooled by skill.
/// </summary>
public sealed class EngineService : GameService
{
    private static readonly (SkillPlan Plan, Type Engine)[] MatchPlans =
    [
        (SkillPlan.Shoot, typeof(ShootEngine)),
        (SkillPlan.Throw, typeof(ThrowEngine)),
        (SkillPlan.Laser, typeof(LaserEngine)),
        (SkillPlan.Auto, typeof(AutoEngine)),
        (SkillPlan.Buff, typeof(BuffEngine)),
        (SkillPlan.Area, typeof(AreaEngine)),
        (SkillPlan.Fall, typeof(FallEngine)),
        (SkillPlan.Group, typeof(GroupEngine)),
        (SkillPlan.ShootMultiple, typeof(ShootMultipleEngine)),
        (SkillPlan.Multiple, typeof(MultipleEngine)),
        (SkillPlan.MultipleShoot, typeof(MultipleShootEngine)),
        (SkillPlan.MultipleThrow, typeof(MultipleThrowEngine)),
        (SkillPlan.MultipleAuto, typeof(MultipleAutoEngine)),
        (SkillPlan.MultipleSpit, typeof(MultipleSpitEngine)),
        (SkillPlan.Default, typeof(DefaultEngine)),
    ];

    private readonly Dictionary<int, Type> _planMap = [];

    public static EngineService single { get; private set; } = new();

    public void OnInit() => _planMap.Clear();

    public void OnUpdate() { }

    public void OnDestroy() => single = new();

    /// <summary>A plan keeps its first engine.</summary>
    public void RegisterSkillPlan(int plan, Type engine) => _planMap.TryAdd(plan, engine);

    /// <summary>Registers the engines of a match. Its space calls this after the services have started.</summary>
    public void RegisterSkillPlans()
    {
        foreach (var (plan, engine) in MatchPlans)
            RegisterSkillPlan((int)plan, engine);
    }

    public Type GetType(SkillDefine skill) => _planMap.GetValueOrDefault(skill.skillPlan, typeof(BaseEngine));

    /// <summary>
    /// An engine at the caster's place. Fill it with Set, then call Ignition. The time is a tag for the caster.
    /// </summary>
    public BaseEngine MakeEngine(Cast caster, SkillDefine skill, int time = 0)
    {
        var engine = (BaseEngine)
            ObjectService.single.MakeEmpty(
                GetType(skill),
                $"skill{skill.Id}",
                caster.GetPosition(),
                Quaternion.Identity
            );
        engine.Init(caster, skill, time);
        return engine;
    }

    /// <summary>An engine from a template below "Engines"; null where there is none.</summary>
    public BaseEngine? MakeEngine(Cast caster, string engineName)
    {
        var engine = ObjectService.single.MakeEngine(engineName)?.Get<BaseEngine>();
        engine?.Init(caster);
        engine?.SceneObject.Active = true;
        return engine;
    }

    public void DestroyEngine(SceneObject engine) => ObjectService.single.DestroyObj(engine);
}
