namespace Game.Scripts.Panel;

using System.Numerics;
using Game.Basics;
using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>The plate of a unit. Plain troops have little more than their number, so most parts may be missing.</summary>
public class UnitPanel : SidePanel
{
    public Text text = null!;

    /// <summary>The group around the number and the health bar.</summary>
    public SceneObject healthBody = null!;
    public Image? health,
        icon;
    public PlateLabel? nameText,
        statusText;

    public override string GetName() => "Elements-Unit";

    public override void Refresh(Camera camera)
    {
        if (element is not null)
            PlaceOver(element.GetRealPosition() + Vector3.UnitY * element.GetHeight(), camera);
    }

    /// <summary>Troops that pass a building do not cover its number.</summary>
    public void SendToBack() => SceneObject.Index = 0;

    public void SetName(string name) => nameText?.Set(Texts.Translate(name));

    public void SetIcon(string unitKey) => icon?.Sprite = Plates.Icon("Unit", unitKey);

    public void SetNum(int num) => text.SetNumber(num);

    public void ShowHealth(bool shown) => healthBody.Active = shown;

    public void SetHealth(int left, int all) => health?.FillAmount = all > 0 ? (float)left / all : 0;

    public void SetStatus(GameUnitStatus status)
    {
        var word = status switch
        {
            GameUnitStatus.Moving => "进攻",
            GameUnitStatus.Retreating => "返程",
            GameUnitStatus.Die => "死亡",
            _ => null,
        };
        if (word is not null)
            statusText?.Set(Texts.Translate(word));
    }
}
