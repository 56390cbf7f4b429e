namespace Game.Scripts.Bar;

using System.Numerics;
using Game.Elements;
using global::Core.Defines;
using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using Kiv;

/// <summary>A health bar in the colour of a relation. When it is empty its background goes too.</summary>
public class HealthBar : Bar
{
    public Colour self,
        partner,
        enemy,
        bgColor;
    public Image health = null!,
        bg = null!;

    private bool zero;

    public void SetHealth(float h)
    {
        health.FillAmount = h;
        if (zero == (h == 0))
            return;
        zero = h == 0;
        bg.Colour = zero ? Colour.Clear : bgColor;
    }

    public void Set(Identity identity, Group group, Relation relation) =>
        health.Colour = relation switch
        {
            Relation.Self => self,
            Relation.Partner => partner,
            Relation.Enemy => enemy,
            _ => health.Colour,
        };
}

/// <summary>One health bar over each figure of a unit.</summary>
public class HealthsBar : Bar
{
    /// <summary>The template of one bar.</summary>
    public HealthBar item = null!;

    public List<HealthBar> list { get; } = [];

    /// <param name="healths">in percent, one for each figure</param>
    public void InitHealths(int[] healths)
    {
        foreach (var bar in list.Skip(healths.Length))
            bar.Hide();
        SetHealths(healths);
    }

    public void SetHealths(int[] healths)
    {
        while (list.Count < healths.Length)
            list.Add(item.SceneObject.Clone(SceneObject).Get<HealthBar>()!);
        for (var i = 0; i < healths.Length; i++)
        {
            list[i].SetHealth(healths[i] / 100f);
            list[i].SceneObject.Active = healths[i] >= 1;
        }
    }

    public void Set(Identity identity, Group group, Relation relation) =>
        list.ForEach(bar => bar.Set(identity, group, relation));

    public void Refresh(UnitElement element, Camera camera)
    {
        for (var i = 0; i < list.Count; i++)
        {
            if (!list[i].show || element.UnitSkin.Figure(i) is not { } figure)
                continue;
            list[i].SceneObject.Position = camera.ToScreen(figure.GetPosition() + Vector3.UnitY * figure.height) with
            {
                Z = 0,
            };
        }
    }
}

/// <summary>Name, level, health and buffs together.</summary>
public class InfoBar : Bar
{
    public TitleBar title = null!;
    public IconBar icon = null!;
    public HealthBar health = null!;
    public NodeHelper buffList = null!;

    public void Init() => title.Init();

    public void SetName(string name) => title.SetName(name);

    public void Set(Identity identity, Group group, Relation relation) => health.Set(identity, group, relation);

    public void SetHealth(float h) => health.SetHealth(h);

    public void ShowBuff() => buffList.SceneObject.Active = true;

    public void HideBuff() => buffList.SceneObject.Active = false;

    public void RefreshBuff(Json buffs) => buffList.SetData(buffs);

    public void SetLevel(int level)
    {
        icon.SceneObject.Active = level != 0;
        if (level != 0)
            icon.SetLevel(level);
    }
}
