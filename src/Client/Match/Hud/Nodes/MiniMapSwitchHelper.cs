namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;

/// <summary>Shows the battle view's minimap, which lies on a canvas of its own, while a condition holds.</summary>
public sealed class MiniMapSwitchHelper : NodeHelper
{
    private BattleView? _view;

    public Condition when = null!;

    public override BindDataType bindDataType => BindDataType.All;

    public override void BindData(Json obj)
    {
        _view ??= Scenes.Find<BattleView>();
        _view?.MiniMap.SceneObject.Active = when.Holds(this, obj);
    }
}
