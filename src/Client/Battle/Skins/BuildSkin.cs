namespace Kiv;

using System.Numerics;
using global::Core.Defines;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>A building's model: it takes its owner's colour, aims, flinches, falls into ruin and wears buffs.</summary>
public class BuildSkin : SkinBase, CastSkin, LifeSkin, SelectObject, BuffManager.Notice
{
    /// <summary>"Build" colours the meshes by the side, "Team" the <see cref="colorParticles"/>.</summary>
    public string type = "Build";

    /// <summary>The group of materials or colours in the settings; empty for none.</summary>
    public string category = "Build";

    /// <summary>The standing building, and its ruin.</summary>
    public SceneObject obj = null!;
    public SceneObject? destroy;

    /// <summary>Where shots land, where they start, and what turns to aim.</summary>
    public SceneObject? center,
        muzzle,
        header;

    /// <summary>The mark on the ground, and the ring of the selection.</summary>
    public SpriteRenderer? renderer,
        selectRenderer;

    /// <summary>They run while the building works.</summary>
    public List<Particles> particles = [];
    public List<Particles> colorParticles = [];

    /// <summary>Has the animations "Hit" and "Select".</summary>
    public AnimationManagerHelper? anim;

    /// <summary>For <see cref="SetAlpha()"/>.</summary>
    public float alpha = 0.1f;

    private readonly WornBuffs _buffs = new();
    private List<MeshRenderer>? _renderers;

    public List<MeshRenderer> renderers =>
        _renderers ??= [.. obj.FindAll<MeshRenderer>(), .. destroy?.FindAll<MeshRenderer>() ?? []];

    /// <summary>A pooled skin comes as its last building left it.</summary>
    public void Init()
    {
        Show();
        Cancel();
    }

    public SceneObject? GetOrigin(SkillDefine skill) => muzzle ?? center;

    public SceneObject? GetHit(Cast cast) => center;

    public override void SetRotation(Quaternion rotation) => obj.LocalRotation = rotation;

    public virtual void LookAt(Vector3 position) =>
        header?.Rotation = Vectors.LookRotation((position - header.Position) with { Y = 0 });

    public virtual void SetAngle(float angle)
    {
        if (float.IsFinite(angle))
            muzzle?.LocalAngles = new(angle, 0, 0);
    }

    public void Open() => particles.ForEach(emitter => emitter.Play());

    public void Close() => particles.ForEach(emitter => emitter.Stop());

    public void Destroy() => ShowRuin(true);

    public void Recovery() => ShowRuin(false);

    public void Hit() => anim?.Play("Hit");

    public void Change() => Hit();

    public void Select()
    {
        selectRenderer?.SceneObject.Active = true;
        anim?.Play("Select");
    }

    public void Cancel() => selectRenderer?.SceneObject.Active = false;

    public void Find()
    {
        if (SceneObject.Active)
            Warp("Find", height);
    }

    /// <summary>A building may have a celebration of its own.</summary>
    public void LevelUp()
    {
        if (!Warp($"LevelUp-{key}"))
            Warp("LevelUp-build");
    }

    public void Set(Identity identity, Group group, Relation relation)
    {
        if (category.Length > 0 && type == "Build")
            renderers.SetBaseMaterial(SideLook.Material(category, identity, relation));
        if (category.Length > 0 && type == "Team")
            SetColor(ColorTools.Get(category, identity.ToString()));
        SetRelationColor(SideLook.Colour(identity, relation));
    }

    public void SetRelationColor(Colour colour)
    {
        renderer?.Colour = colour;
        selectRenderer?.Colour = colour;
    }

    public void SetColor(Colour colour) => colorParticles.ForEach(emitter => emitter.StartColour = colour);

    public void SetMaterial(params Material?[] materials) => renderers.SetMaterials(materials);

    public void SetMaterialFloat(string name, float value) => renderers.SetNumber(name, value);

    public void SetAlpha() => SetAlpha(alpha);

    public void SetAlpha(float a) => renderers.SetAlpha(a, BlendMode.Fade);

    public void CloseShadow() => renderers.SetShadow(false);

    public void OpenShadow() => renderers.SetShadow(true);

    /// <summary>Collects the meshes anew, after the model has been exchanged.</summary>
    public void GetRenderer() => _renderers = null;

    public void AddEffect(BuffDefine buff, bool isNew) => _buffs.Add(buff, SceneObject, isNew);

    public void RemoveEffect(BuffDefine buff) => _buffs.Remove(buff);

    public void RefreshBuff() => _buffs.Refresh(SceneObject);

    private void ShowRuin(bool isRuin)
    {
        if (destroy is null)
            return;
        destroy.Active = isRuin;
        obj.Active = !isRuin;
    }
}

/// <summary>A tower whose head turns and whose barrel is raised.</summary>
public class TowerSkin : BuildSkin
{
    public SceneObject battery = null!;

    public override Vector3 GetForward() => (header ?? SceneObject).Forward;

    public void Look(Quaternion rotation) => header?.Rotation = rotation;

    public void CancelLook() => header?.LocalRotation = Quaternion.Identity;

    public override void SetAngle(float angle)
    {
        if (float.IsFinite(angle))
            battery.LocalAngles = new(angle, 0, 0);
    }
}
