namespace Game.Spaces;

using System.Numerics;
using Game.Elements;
using global::Core.Defines;
using Hexmarch;
using Hexmarch.Engine.Canvases;
using Kiv;

/// <summary>
/// The label at the pointer while an order is dragged: how many troops would go, or why none would. It is bound to
/// the HUD's state, which holds the share to send.
/// </summary>
public sealed class OrderCount : NodeHelper
{
    /// <summary>Moves with the pointer, and is hidden between drags.</summary>
    public Hexmarch.Engine.SceneObject body = null!;
    public Text text = null!;

    private float _share = 1;
    private bool _deploys;
    private (BuildElement? Target, int Senders) _routed;
    private List<BuildElement> _connected = [];

    public override BindDataType bindDataType => BindDataType.All;

    public override void BindData(Json obj)
    {
        _share = obj["ratioValue"].Float;
        _deploys = obj["deployShow"].Flag;
    }

    public void Show(List<BuildElement> senders, BuildElement? target)
    {
        if (target is null || _routed != (target, senders.Count))
        {
            _routed = (target, senders.Count);
            _connected = senders.FindAll(sender =>
                target is null || RoadService.single.FindPath(sender.Offset, target.Offset).Length > 0
            );
        }
        text.Content = Describe();
        body.Active = true;
        body.Position = new Vector3(SystemInput.cp, 0);
    }

    public void Hide()
    {
        _routed = default;
        body.Active = false;
    }

    private string Describe()
    {
        if (_connected.Count == 0)
            return Texts.Translate("没有道路");
        return _deploys ? Texts.Translate("部署") : $"{_connected.Sum(TroopsFrom)}";
    }

    /// <summary>In a partner's building the player commands only his own guests.</summary>
    private int TroopsFrom(BuildElement sender)
    {
        var state = sender.State;
        return (int)((state.Relation == Relation.Self ? state.Health : state.LocalGuestTroops) * _share);
    }
}
