namespace project.game.page;

using Hexmarch;
using Hexmarch.Engine;
using Kiv.Ashwyrm;
using Kiv.Halvex;
using Kiv.Halvex.Network;
using project.core.view;
using project.game.component;

/// <summary>
/// Offers the way back to an online battle that the player has left by a crash or a closed window, or by no longer waiting for the
/// others. The server, or on the local network the host's computer, keeps the seat for a minute, or the result if the battle has ended
/// meanwhile. Rooms and the queue would give the seat up, so they ask here first.
/// </summary>
public sealed class ReturnToBattle(Menu menu) : MenuPart(menu)
{
    private const string ExpiryRound = "leftBattle",
        SearchRound = "leftBattleSearch";

    /// <summary>Seconds between two questions, until the host counts as gone, and for which a server keeps a seat.</summary>
    private const float AskAgainAfter = 1,
        HostIsGoneAfter = 40,
        ServerKeepsSeat = 60;

    private const string QuestionKey = "BATTLE_STILL_RUNNING";

    private MatchTicket? _ticket;
    private double _keptUntil,
        _searchEnds;
    private bool _isReturning,
        _hasEnded;

    private string TextOfQuestion =>
        string.Format(Texts.Translate("BATTLE_STILL_RUNNING_TEXT"), Math.Ceiling(_keptUntil - Stage.Clock.RealTime));

    /// <summary>Asks who keeps the seat, and then the player.</summary>
    public void Offer()
    {
        if (MatchTicket.Find() is not { } ticket)
            return;
        if (PlayerRoom.InRoom())
            MatchTicket.Discard();
        else if (ticket.Seat is { } seat)
            LookForHost(ticket, seat);
        else if (!IsOffline)
            AskServer(ticket);
    }

    /// <summary>Goes on at once, or once the player has given the battle up.</summary>
    public void Before(Action goOn)
    {
        if (_ticket is null)
            goOn();
        else
            Ask(goOn);
    }

    /// <summary>The server may hang, and its time with it. Once it answers, it says how long it still keeps the seat.</summary>
    public void OnConnectFailed()
    {
        if (!_isReturning)
            return;
        _isReturning = false;
        _ticket = null;
        Page.CancelRound(ExpiryRound);
        Offer();
    }

    /// <summary>
    /// Until it answers: the line that has ended the battle here may still be broken. An open notice is read first.
    /// </summary>
    private void AskServer(MatchTicket ticket)
    {
        var isAsking = false;
        _searchEnds = Stage.Clock.RealTime + ServerKeepsSeat;
        Page.Every(SearchRound, AskAgainAfter, AskOnce);
        AskOnce();

        void AskOnce()
        {
            if (isAsking)
                return;
            if (PlayerRoom.InRoom())
            {
                Forget();
                return;
            }
            isAsking = true;
            Auth.LeftMatch(
                (match, error) =>
                {
                    isAsking = false;
                    if (!IsGone && !ConfirmDialog.IsShowing && (error == "" || Stage.Clock.RealTime > _searchEnds))
                        OnServerAnswered(ticket, match);
                }
            );
        }
    }

    private void OnServerAnswered(MatchTicket ticket, Json match)
    {
        Page.CancelRound(SearchRound);
        if (match["roomId"].Text == ticket.RoomId)
            OnFound(ticket, match["seconds"].Int, match["hasEnded"].Flag);
        else
            ForgetEnded();
    }

    /// <summary>Goes on asking while the player decides: the battle may end meanwhile.</summary>
    private void LookForHost(MatchTicket ticket, LocalSeat seat)
    {
        _searchEnds = Stage.Clock.RealTime + HostIsGoneAfter;
        Page.Every(SearchRound, AskAgainAfter, AskHost);

        void AskHost()
        {
            // The player has opened the friends page, or a room of their own.
            if (ConnectManager.CenterClient.IsRuning || PlayerRoom.InRoom())
            {
                ConnectManager.P2PRoomService.GiveUpSeat(seat, ticket.PlayerId);
                Forget();
                return;
            }
            try
            {
                ConnectManager.StartP2p();
            }
            catch (InvalidOperationException error)
            {
                PlatformLog.Warning($"the host of the left battle cannot be asked: {error.Message}");
                Forget();
                return;
            }
            ConnectManager.P2PRoomService.AskForSeat(
                seat,
                ticket.PlayerId,
                (seconds, hasEnded) => Page.Sync(() => OnHostAnswered(ticket, seconds, hasEnded))
            );
        }
    }

    private void OnHostAnswered(MatchTicket ticket, int? seconds, bool hasEnded)
    {
        // An answer may still arrive when the player has given the battle up. An open notice is read first.
        if (MatchTicket.Find() is null || (_ticket is null && ConfirmDialog.IsShowing))
            return;
        if (_ticket is null && seconds > 0)
            OnFound(ticket, seconds.Value, hasEnded);
        else if (_ticket is not null && seconds is null or 0 && Stage.Clock.RealTime < _keptUntil)
            Withdraw("BATTLE_ENDED_MEANWHILE");
        else if (_ticket is null && seconds == 0)
            ForgetEnded();
        else if (_ticket is null && Stage.Clock.RealTime > _searchEnds)
            Forget();
    }

    private void OnFound(MatchTicket ticket, int seconds, bool hasEnded)
    {
        _hasEnded = hasEnded;
        _ticket = ticket;
        _keptUntil = Stage.Clock.RealTime + seconds;
        Page.Round(ExpiryRound, CheckExpiry);
        Ask(goOn: null);
    }

    private void Ask(Action? goOn)
    {
        if (_hasEnded)
            ConfirmDialog.Choose("BATTLE_OVER", "BATTLE_HAS_RESULT", "BTN_CLOSE", "BATTLE_SEE_RESULT", Decide);
        else
            ConfirmDialog.Choose(QuestionKey, TextOfQuestion, "BATTLE_GIVE_UP", "BATTLE_RETURN", Decide);

        void Decide(bool returns)
        {
            if (_ticket is null)
                goOn?.Invoke();
            else if (returns)
                Return(_ticket);
            else
                GiveUp(_ticket, goOn);
        }
    }

    private void Return(MatchTicket ticket)
    {
        _isReturning = true;
        Page.CancelRound(SearchRound);
        Menu.Main.Network.Use(isLocal: ticket.Seat is not null);
        Menu.Main.Network.Open(
            () =>
            {
                if (ticket.Use(PlayerRoom))
                    Menu.JumpTo(Menu.BattleScene);
                else
                    Withdraw("对局已经结束");
            },
            showLoading: true
        );
    }

    private void GiveUp(MatchTicket ticket, Action? goOn)
    {
        if (ticket.Seat is { } seat)
        {
            ConnectManager.P2PRoomService.GiveUpSeat(seat, ticket.PlayerId);
            Forget();
            goOn?.Invoke();
            return;
        }
        Forget();
        Auth.GiveUpLeftMatch(() =>
        {
            if (!IsGone)
                goOn?.Invoke();
        });
    }

    private void CheckExpiry()
    {
        if (Stage.Clock.RealTime >= _keptUntil)
            Withdraw(_hasEnded ? "BATTLE_ENDED_MEANWHILE" : "网络连接已经中断");
        else
            ConfirmDialog.Rephrase(QuestionKey, TextOfQuestion);
    }

    /// <summary>Nobody can return any more.</summary>
    private void Withdraw(string reason)
    {
        Forget();
        ConfirmDialog.Alert("BATTLE_OVER", reason);
    }

    private void ForgetEnded()
    {
        Forget();
        Toast.Info("BATTLE_ENDED_MEANWHILE");
    }

    private void Forget()
    {
        _ticket = null;
        MatchTicket.Discard();
        Page.CancelRound(ExpiryRound);
        Page.CancelRound(SearchRound);
        // Unless the player looks at the rooms of the local network meanwhile.
        if (!Menu.Main.Network.IsConnect)
            ConnectManager.StopP2p();
    }
}
