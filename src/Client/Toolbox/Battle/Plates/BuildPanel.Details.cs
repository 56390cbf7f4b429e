namespace Game.Scripts.Panel;

using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using Kiv;

// Details that a plate shows when its template has a place for them.
public partial class BuildPanel
{
    public Text? numberText;
    public SceneObject? upgradable;

    /// <summary>Gets a row for each kind of troops inside.</summary>
    public NodeHelper? unitHelper;

    public void SetNumber(int number)
    {
        if (numberText is null)
            return;
        numberText.SceneObject.Active = true;
        numberText.SetNumber(number);
    }

    public void SetUpgradable(bool shown) => upgradable?.Active = shown;

    public void SetUnitList(Json units) => unitHelper?.SetData(units);
}
