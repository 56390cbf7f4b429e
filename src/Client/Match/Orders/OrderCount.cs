namespace Game.Spaces;

using System.Numerics;
using global::Core;
using Game.Elements;
using global::Core.Defines;
using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using Kiv;
using project.game.component;

/// <summary>The label at the pointer while an order is dragged: how many troops would go, or why none would.</summary>
public sealed class OrderCount : Component
{
    /// <summary>Moves with the pointer, and is hidden between drags.</summary>
    public SceneObject body = null!;
    public Text text = null!;

    private (BuildElement? Target, int Senders) _routed;
    private List<BuildElement> _connected = [];

    /// <param name="senders">the buildings that the drag has collected</param>
    /// <param name="target">null over empty ground</param>
    /// <param name="hud">the HUD's state, which says how troops are sent</param>
    public void Show(List<BuildElement> senders, BuildElement? target, Json hud)
    {
        if (target is null || _routed != (target, senders.Count))
        {
            _routed = (target, senders.Count);
            _connected = senders.FindAll(sender =>
                target is null || RoadService.single.FindPath(sender.Offset, target.Offset).Length > 0
            );
        }
        Say(Describe(hud));
    }

    public void Say(string content)
    {
        text.Content = content;
        body.Active = true;
        body.Position = new Vector3(SystemInput.cp, 0);
    }

    public void Hide()
    {
        _routed = default;
        body.Active = false;
    }

    private string Describe(Json hud)
    {
        if (_connected.Count == 0)
            return Texts.Translate("BATTLE_NO_ROAD");
        if (hud[HandleComponent.Keys.DeployShow].Flag)
            return Describe(StandingOrder.ChosenIn(hud));
        return $"{_connected.Sum(sender => TroopsFrom(sender, hud[HandleComponent.Keys.RatioValue].Float))}";
    }

    private string Describe(StandingOrder order)
    {
        var room = _connected.Max(CoreUISpace.RoomOf);
        return order.SendsFrom(room) ? order.Describe() : StandingOrder.DescribeTooSmall(room);
    }

    /// <summary>In a partner's building the player commands only his own guests.</summary>
    private static int TroopsFrom(BuildElement sender, float share)
    {
        var state = sender.State;
        return FixedMath.Multiply(state.Relation == Relation.Self ? state.Health : state.LocalGuestTroops, share);
    }
}
