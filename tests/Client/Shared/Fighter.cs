/*
 * Plays an element of the game for the tests, answering the movement and cast code with simple
 * values and recording what that code tells it. Notices go into Heard as short strings in the
 * order they arrive, and changes go into Changes, so a test can compare whole sequences. It passes
 * itself off as the skin of its own casts, while the parts it turns, shoots from or is hit at are
 * looked up by name below the model it may carry. At builds one directly on a new scene object;
 * without a model, these lookups end at that object.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using global::Core.Defines;
using Hexmarch.Engine;
using Kiv;

/// <summary>An element that walks, casts and is hit, and writes down what it is told.</summary>
public sealed class Fighter
    : BaseElement,
        Move,
        Cast,
        Life,
        CastSkin,
        GridPathPart.Notice,
        GridMovePart.Notice,
        BaseEngine.Notice
{
    public const float LegTime = 1000;

    /// <summary>How many figures it claims to show.</summary>
    public int figures = 1;

    /// <summary>How many more casts it can pay for.</summary>
    public int mana = int.MaxValue;

    /// <summary>
    /// Filled by the first GetOrigin and kept from then on, so a skin given later does not change
    /// the answer.
    /// </summary>
    private SceneObject? _muzzle;
    private SceneObject? _center;

    /// <summary>Null keeps no record, for benchmarks.</summary>
    public List<string>? Heard { get; set; } = [];
    public List<Change> Changes { get; } = [];
    public float CastRadius { get; set; }
    public int Marks { get; private set; }
    public float Elevation { get; private set; }

    /// <summary>A fighter at a place, with a copy of a model as its skin.</summary>
    public static Fighter At(Vector3 position, string? model = null)
    {
        var fighter = new SceneObject("fighter") { Position = position }.Add<Fighter>();
        if (model is not null)
            fighter.skin = Templates.Find($"models/{model}")!.Clone(fighter.SceneObject);
        fighter.Init(-1);
        return fighter;
    }

    public static Vector3 Cell(int x, int y) => HexCube.FromOffset(new Vector2Int(x, y)).ToPosition();

    public void MoveTo(Vector3 position)
    {
        SetPosition(position);
        UpdatePosition(position);
    }

    public override int GetNumber() => figures;

    public override float GetRadius() => 0.25f;

    public override Skin? GetObject() => this;

    public override Skin? GetObject(int index) => this;

    public float GetMoveSpeedTime() => LegTime;

    /// <summary>
    /// LegTime is in milliseconds, so HexSpeed gets 1000 / 1000 = 1 second.
    /// </summary>
    public float GetMoveSpeed() => EngineTools.HexSpeed(LegTime / 1000);

    public float GetRotateSpeed() => 360;

    public float GetKeepRadius() => 0.25f;

    public void OnMoveStart() => Heard?.Add("moves");

    public void OnMoveStop() => Heard?.Add("stands");

    public void OnStartUp() => Heard?.Add("starts");

    public void OnStay() => Heard?.Add("stays");

    public void OnJoin(Vector2Int cell) => Heard?.Add($"joins {cell.X},{cell.Y}");

    public void OnReach(Vector2Int cell) => Heard?.Add($"reaches {cell.X},{cell.Y}");

    public void OnDestination(Vector3 point)
    {
        if (Heard is null)
            return;
        // It is repeated for as long as a leg has not begun.
        if (Heard.LastOrDefault() != HeadsFor(point))
            Heard.Add(HeadsFor(point));
    }

    /// <summary>
    /// Rounds to two decimals, so points closer than that can read alike. Tests build their
    /// expected strings here too, which keeps the format the same on both sides.
    /// </summary>
    public static string HeadsFor(Vector3 point) => $"heads for {point:0.00}";

    public float GetCastTime(SkillDefine skill) => 0;

    public float GetCoolTime(SkillDefine skill) => 0;

    public float GetCastRadius() => CastRadius;

    public bool OnInspect(SkillDefine skill, int time) => mana > 0;

    public void OnConsume(SkillDefine skill, int time) => mana--;

    public bool OnCheckChange(Change change) => true;

    public CastSkin GetCastObject() => this;

    public CastSkin GetCastObject(int index) => this;

    /// <summary>Turns the turret of a model that has one, else all of it.</summary>
    public void LookAt(Vector3 position) =>
        Part("header").Rotation = Vectors.LookRotation(Ballistics.Horizontal(position - SceneObject.Position));

    public void SetAngle(float angle) => Elevation = angle;

    public SceneObject GetOrigin(SkillDefine skill) => _muzzle ??= Part("muzzle");

    public bool IsLive() => exist;

    public SceneObject GetHit(Cast cast) => _center ??= Part("center");

    public SceneObject GetHit(int index, Cast cast) => GetHit(cast);

    public void OnChange(Cast cast, Change change) => Changes.Add(change);

    /// <summary>
    /// Keeps a running sum: +1 and then -1 leaves 0, and a further -1 makes it -1 and throws during
    /// the very call that released too much.
    /// </summary>
    public void SignChange(Cast cast, SkillDefine skill, int i)
    {
        Marks += i;
        if (Marks < 0)
            throw new InvalidOperationException("a mark was released that had not been set");
    }

    public void Start(SkillDefine skill) => Heard?.Add("Start");

    public void End(SkillDefine skill) => Heard?.Add("End");

    public void Ready(SkillDefine skill) => Heard?.Add("Ready");

    public void Stop(SkillDefine skill) => Heard?.Add("Stop");

    public void Cancel(SkillDefine skill) => Heard?.Add("Cancel");

    /// <summary>
    /// Falls back in two steps: to the fighter's own object when it has no skin, and to the skin
    /// when no part below it bears the name.
    /// </summary>
    private SceneObject Part(string name) =>
        skin is null ? SceneObject : Below(skin).FirstOrDefault(part => part.Name == name) ?? skin;

    /// <summary>
    /// Lists an object before its children, depth first: a tree a(b(c), d) gives a, b, c, d.
    /// </summary>
    private static IEnumerable<SceneObject> Below(SceneObject obj) => obj.Children.SelectMany(Below).Prepend(obj);
}
