namespace project.game.page;

using Hexmarch.Engine;
using Kiv.Ashwyrm;
using project.core.view;
using project.game.component;

/// <summary>
/// Offers the way back to an online battle that the last game has left by a crash or a closed window. The server keeps
/// the seat for a minute. Rooms and the queue would give it up, so they ask here first.
/// </summary>
public sealed class ReturnToBattle(Menu menu) : MenuPart(menu)
{
    private const string ExpiryRound = "leftBattle";

    private MatchTicket? _ticket;
    private double _keptUntil;

    /// <summary>Asks the server for the battle, and then the player.</summary>
    public void Offer()
    {
        if (IsOffline || MatchTicket.Find() is not { } ticket)
            return;
        Auth.LeftMatch(match =>
        {
            if (match["roomId"].Text != ticket.RoomId)
            {
                MatchTicket.Discard();
                return;
            }
            _ticket = ticket;
            _keptUntil = Stage.Clock.RealTime + match["seconds"].Int;
            Page.Round(ExpiryRound, CheckExpiry);
            Ask(goOn: null);
        });
    }

    /// <summary>Goes on at once, or once the player has given the battle up.</summary>
    public void Before(Action goOn)
    {
        if (_ticket is null)
            goOn();
        else
            Ask(goOn);
    }

    private void Ask(Action? goOn) =>
        ConfirmDialog.Choose(
            "BATTLE_STILL_RUNNING",
            "BATTLE_STILL_RUNNING_TEXT",
            "BATTLE_GIVE_UP",
            "BATTLE_RETURN",
            returns =>
            {
                if (_ticket is null)
                    goOn?.Invoke();
                else if (returns)
                    Return(_ticket);
                else
                    GiveUp(goOn);
            }
        );

    private void Return(MatchTicket ticket)
    {
        Menu.Main.Network.Use(isLocal: false);
        Menu.Main.Network.Open(
            () =>
            {
                ticket.Use(PlayerRoom);
                Menu.JumpTo(Menu.BattleScene);
            },
            showLoading: true
        );
    }

    private void GiveUp(Action? goOn)
    {
        Forget();
        Auth.GiveUpLeftMatch(() => goOn?.Invoke());
    }

    private void CheckExpiry()
    {
        if (Stage.Clock.RealTime < _keptUntil)
            return;
        Forget();
        ConfirmDialog.Alert("BATTLE_OVER", "网络连接已经中断");
    }

    private void Forget()
    {
        _ticket = null;
        MatchTicket.Discard();
        Page.CancelRound(ExpiryRound);
    }
}
