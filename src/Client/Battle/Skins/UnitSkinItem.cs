namespace Kiv;

using System.Numerics;
using global::Core.Defines;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>A material that a figure wears under a key.</summary>
[Saved]
public sealed class SkinItem
{
    public string key = "";
    public Material? material;
}

/// <summary>One figure of a unit. It stands at the root of the scene, and its <see cref="UnitSkin"/> moves it.</summary>
public class UnitSkinItem : SkinBase, CastSkin, LifeSkin, SelectObject
{
    /// <summary>The part of a turn that is made up in a second.</summary>
    private const float TurnRate = 12;

    /// <summary>The group of materials in the settings; empty for none.</summary>
    public string category = "Unit";

    /// <summary>The kind of road on which it is shown; empty unless its skin tells roads apart.</summary>
    public string roadType = "";
    public AnimationPlayer? animator;

    /// <summary>Where shots start and land, what turns to aim, and what is raised.</summary>
    public SceneObject? muzzle,
        center,
        header,
        battery;

    /// <summary>The ring of the selection.</summary>
    public SpriteRenderer? renderer;

    /// <summary>A part that is hidden while the figure dies.</summary>
    public SceneObject? ShowBody;
    public List<SkinItem> skinItems = [];

    /// <summary>Added to every place that the figure is given.</summary>
    public Vector3 offset;

    private readonly WornBuffs _buffs = new();
    private List<MeshRenderer>? _renderers;
    private Mesh?[]? _alone;
    private float _heading;
    private bool _isNew;

    public bool show => SceneObject.Active;
    public bool IsIdle => animator?.Current == "Idle";
    private List<MeshRenderer> renderers => _renderers ??= SceneObject.FindAll<MeshRenderer>();

    public SceneObject GetOrigin(SkillDefine skill) => muzzle ?? SceneObject;

    public SceneObject GetHit() => center ?? SceneObject;

    public override Vector3 GetForward() => (header ?? SceneObject).Forward;

    public void Appear(Vector3 place)
    {
        CancelCalls(nameof(Hide));
        SetPosition(place);
        header?.LocalRotation = Quaternion.Identity;
        _isNew = true;
        Show();
        _buffs.Refresh(SceneObject);
    }

    /// <summary>
    /// Adds small figures that are a part of its own model. They follow it stiffly, but a crowd can afford them.
    /// </summary>
    public void SetFollowers(int number)
    {
        if (number == 0 && _alone is null)
            return;
        _alone ??= [.. renderers.Select(part => part.Mesh)];
        foreach (var (part, mesh) in renderers.Zip(_alone))
            part.Mesh = mesh is null ? null : Followers.Behind(mesh, number);
    }

    /// <summary>Sinks down, and is hidden after so many seconds.</summary>
    public void Fall(float seconds)
    {
        Play("Damage2");
        CallLater(nameof(Hide), Hide, seconds);
    }

    public void Play(string motion = "Idle")
    {
        animator?.Play(motion);
        ShowBody?.Active = motion != "Die";
    }

    public override void SetPosition(Vector3 position) => SceneObject.LocalPosition = position + offset;

    /// <summary>Goes to a place close by and turns towards where it is going.</summary>
    public void Step(Vector3 place, float seconds)
    {
        var way = place + offset - SceneObject.LocalPosition;
        if (way.X == 0 && way.Z == 0)
            return;
        SetPosition(place);
        var turn = MathF.IEEERemainder(MathF.Atan2(way.X, way.Z) - _heading, MathF.Tau);
        if (Math.Abs(turn) > 0.01f || _isNew)
            Face(_heading + turn * (_isNew ? 1 : Math.Min(1, seconds * TurnRate)));
        _isNew = false;
    }

    public void LookAt(Vector3 position)
    {
        var way = (position - GetPosition()) with { Y = 0 };
        if (way.LengthSquared() <= 0.0001f)
            return;
        if (header is null)
            Face(MathF.Atan2(way.X, way.Z));
        else
            header.Rotation = Vectors.LookRotation(way);
    }

    public void Look(Quaternion rotation) => header?.Rotation = rotation;

    public void SetAngle(float angle) => battery?.LocalAngles = new(angle, 0, 0);

    public void Set(string variant)
    {
        foreach (var item in skinItems)
        {
            if (item.key == variant)
                renderers.SetBaseMaterial(item.material);
        }
    }

    public void Set(Identity identity, Group group, Relation relation)
    {
        if (category.Length > 0)
            renderers.SetBaseMaterial(SideLook.Material(category, identity, relation));
    }

    public void SetMaterial(params Material?[] materials) => renderers.SetMaterials(materials);

    public void ChangeMaterial(Func<Material?, Material?> change) =>
        renderers.ForEach(part => part.Materials = [.. part.Materials.Select(change)]);

    public void SwitchShadow(bool on) => renderers.SetShadow(on);

    public void SetColor(Colour colour) => renderer?.Colour = colour;

    public void Select() => renderer?.SceneObject.Active = true;

    public void Cancel() => renderer?.SceneObject.Active = false;

    public void AddEffect(BuffDefine buff, bool isNew) => _buffs.Add(buff, SceneObject, isNew);

    public void RemoveEffect(BuffDefine buff) => _buffs.Remove(buff);

    public void ClearEffect() => _buffs.Clear();

    private void Face(float heading)
    {
        _heading = heading;
        SceneObject.LocalRotation = Quaternion.CreateFromAxisAngle(Vector3.UnitY, heading);
    }
}
