namespace Kiv;

using System.Numerics;
using Game.Elements;
using global::Core.Defines;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>
/// The figures of a unit: a leader and up to two small followers who walk in his footsteps. The higher the level, the
/// mightier the leader and the fewer follow him.
/// </summary>
public partial class UnitSkin : SkinBase, CastSkin, BuffManager.Notice
{
    private const int HighestLevel = 3;
    private const float FollowerSize = 0.5f;

    /// <summary>Among more units than this, the followers of new ones are no figures of their own: each costs time.</summary>
    private const int Crowd = 300;

    /// <summary>
    /// The player's own troops stand on a light mark, as their plates have a light rim: not everybody tells them by their colour.
    /// </summary>
    private static readonly Colour OwnMark = Colour.White;

    /// <summary>The mark on the ground.</summary>
    public SpriteRenderer? renderer;

    /// <summary>Where shots start while no figure is shown.</summary>
    public SceneObject? origin;

    /// <summary>A compact sign that <see cref="ShowSmall"/> shows in place of the figures.</summary>
    public SceneObject? small;

    /// <summary>Leaves the colours as they are, whoever owns the unit.</summary>
    public bool keepColor;

    private (string Key, int Level) _made;
    private UnitElement? unitElement;
    private bool die,
        run;

    /// <summary>All figures that were made, also the fallen.</summary>
    private readonly List<UnitSkinItem> list = [];

    /// <summary>The figures in use, the leader first.</summary>
    public List<UnitSkinItem> objs { get; } = [];
    public bool skinItemShow { get; private set; }

    public UnitSkinItem? Figure(int index) => index < objs.Count ? objs[index] : null;

    public bool IsVisible() => skinItemShow;

    public override float GetHeight() => Figure(0)?.height ?? height;

    public override Vector3 GetForward() => Figure(0)?.GetForward() ?? SceneObject.Forward;

    public SceneObject GetOrigin(SkillDefine skill) => origin ?? SceneObject;

    public SceneObject GetHit() => SceneObject;

    public void Init(UnitElement element)
    {
        unitElement = element;
        keepColor = die = run = false;
        roadType = "";
    }

    /// <param name="level">0 for a single figure without levels: a machine, a hero</param>
    public void SetItem(string itemKey, int level)
    {
        if (_made == (itemKey, level))
            return;
        Destroy();
        _made = (itemKey, level);
        if (level > 0)
            MakeItem($"{itemKey}-{Math.Min(level, HighestLevel)}", 1);
        if (objs.Count == 0)
        {
            MakeItem(itemKey, 1);
            return;
        }
        if (BigGameService.single.Units.Count > Crowd)
        {
            objs[0].SetFollowers(HighestLevel - level);
            return;
        }
        for (var i = level; i < HighestLevel; i++)
            MakeItem($"{itemKey}-1", FollowerSize);
    }

    public void RefreshItem(string itemKey, int level)
    {
        Destroy();
        SetItem(itemKey, level);
    }

    /// <summary>Gives the figures back to the pool.</summary>
    public void Destroy()
    {
        foreach (var figure in list)
        {
            figure.offset = Vector3.Zero;
            figure.ClearEffect();
            figure.SetFollowers(0);
            figure.Cancel();
            ObjectService.single.DestroyObj(figure.SceneObject);
        }
        objs.Clear();
        list.Clear();
        _made = default;
    }

    public override void Show()
    {
        base.Show();
        FullShow();
    }

    public override void Hide()
    {
        base.Hide();
        SimpleShow();
    }

    public void FullShow()
    {
        if (skinItemShow)
            return;
        skinItemShow = true;
        for (var i = 0; i < objs.Count; i++)
            ShowFigure(i);
    }

    public void SimpleShow()
    {
        skinItemShow = false;
        foreach (var figure in objs)
            figure.Hide();
    }

    public void ShowSmall()
    {
        small?.Active = true;
        SimpleShow();
    }

    public void ShowNormal()
    {
        small?.Active = false;
        if (SceneObject.Active)
            FullShow();
    }

    public void Select() => objs.ForEach(figure => figure.Select());

    public void Cancel() => objs.ForEach(figure => figure.Cancel());

    public void Walk() => SetRunning(false);

    public void Run() => SetRunning(true);

    public void SetRunning(bool runs)
    {
        run = runs;
        Play(Gait);
    }

    public void Attack() => Play("Attack");

    public void Cast() => Play("Cast");

    public void Hit() => Play("Hit");

    public void Die()
    {
        Play("Die");
        die = true;
    }

    public void Revive()
    {
        die = false;
        Play(Gait);
    }

    public void LookAt(Vector3 position)
    {
        foreach (var figure in objs)
            figure.LookAt(position);
    }

    public void SetAngle(float angle)
    {
        foreach (var figure in objs)
            figure.SetAngle(angle);
    }

    public override void SetRotation(Quaternion rotation)
    {
        foreach (var figure in objs)
            figure.SetRotation(rotation);
    }

    /// <summary>Chooses the material of a variant, such as a strengthening's.</summary>
    public void Set(string variant)
    {
        foreach (var figure in objs)
            figure.Set(variant);
    }

    public void Set(Identity identity, Group group, Relation relation)
    {
        if (keepColor)
            return;
        foreach (var figure in objs)
            figure.Set(identity, group, relation);
        SetColor(relation == Relation.Self ? OwnMark : SideLook.Colour(identity, relation));
    }

    public void SetColor(Colour colour) => renderer?.Colour = colour;

    public void SetMaterial(params Material?[] materials) => objs.ForEach(figure => figure.SetMaterial(materials));

    public void ChangeMaterial(Func<Material?, Material?> change) =>
        list.ForEach(figure => figure.ChangeMaterial(change));

    public void SwitchShadow(bool on) => objs.ForEach(figure => figure.SwitchShadow(on));

    public void AddEffect(BuffDefine buff, bool isNew) => Figure(0)?.AddEffect(buff, isNew);

    public void RemoveEffect(BuffDefine buff) => Figure(0)?.RemoveEffect(buff);

    public void Win() => ShowEffect("Win", GetHeight());

    public void Lose() => ShowEffect("Lose", GetHeight());

    public void BattleLose() => ShowEffect("Battle");

    public void Flash() => ShowEffect("Warp");

    /// <summary>The dead keep their last posture.</summary>
    protected void Play(string motion)
    {
        if (die)
            return;
        foreach (var figure in objs)
            figure.Play(motion);
    }

    private void ShowEffect(string name, float above = 0)
    {
        if (skinItemShow)
            Warp(name, above);
    }

    private void MakeItem(string name, float size)
    {
        if (ObjectService.single.GetObj("Skins/UnitItem", name)?.Get<UnitSkinItem>() is not { } figure)
            return;
        figure.SceneObject.LocalScale = new(size);
        objs.Add(figure);
        list.Add(figure);
        if (skinItemShow)
            ShowFigure(objs.Count - 1);
        else
            figure.Hide();
    }

    private void ShowFigure(int index)
    {
        var figure = objs[index];
        if (figure.roadType != roadType)
        {
            figure.Hide();
            return;
        }
        figure.Appear(PlaceOf(index));
        figure.Play(die ? "Die" : Gait);
    }
}
