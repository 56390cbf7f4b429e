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
/// meanwhile. Rooms and the queue would give the seat up, and cannot be reached before the player has decided.
/// </summary>
public sealed class ReturnToBattle(Menu menu) : MenuPart(menu)
{
    private const string ExpiryRound = "leftBattle",
        SearchRound = "leftBattleSearch";

    /// <summary>Seconds between two questions, until the host counts as gone, and for which a server keeps a seat.</summary>
    private const float AskAgainAfter = 1,
        HostIsGoneAfter = 40,
        ServerKeepsSeat = 60;

    private MatchTicket? _ticket;
    private DecisionDialog? _question;
    private double _keptUntil,
        _searchEnds;
    private bool _isReturning;

    /// <summary>The player has yet to decide.</summary>
    public bool IsAsking => _question is { Panel: not null };

    /// <summary>The stage's clock falls behind while the menu loads, and whoever keeps the seat does not wait for that.</summary>
    private static double Now => Environment.TickCount64 / 1000.0;

    private string TextOfQuestion =>
        string.Format(Texts.Translate("BATTLE_STILL_RUNNING_TEXT"), Math.Ceiling(_keptUntil - Now));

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
        else if (_ticket is not null && seconds is null or 0 && Now < _keptUntil)
            Withdraw("BATTLE_ENDED_MEANWHILE");
        else if (_ticket is null && seconds == 0)
            ForgetEnded();
        else if (_ticket is null && Stage.Clock.RealTime > _searchEnds)
            Forget();
    }

    private void OnFound(MatchTicket ticket, int seconds, bool hasEnded)
    {
        _ticket = ticket;
        _keptUntil = Now + seconds;
        Page.Round(ExpiryRound, CheckExpiry);
        _question = hasEnded
            ? new("BATTLE_OVER", "BTN_CLOSE", "BATTLE_SEE_RESULT", Decide) { Text = "BATTLE_HAS_RESULT" }
            : new("BATTLE_STILL_RUNNING", "BATTLE_GIVE_UP", "BATTLE_RETURN", Decide) { Text = TextOfQuestion };
        _question.ShowDialog();

        void Decide(bool returns)
        {
            if (returns)
                Return(ticket);
            else
                GiveUp(ticket);
        }

        void CheckExpiry()
        {
            if (Now >= _keptUntil)
                Withdraw(hasEnded ? "BATTLE_ENDED_MEANWHILE" : "网络连接已经中断");
            else if (!hasEnded)
                _question?.Text = TextOfQuestion;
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
                if (!ticket.Use(PlayerRoom))
                {
                    Withdraw("对局已经结束");
                    return;
                }
                // Nothing was lost by the crash.
                MainPage.LogOfCrash = null;
                Menu.JumpTo(Menu.BattleScene);
            },
            showLoading: true
        );
    }

    private void GiveUp(MatchTicket ticket)
    {
        if (ticket.Seat is { } seat)
            ConnectManager.P2PRoomService.GiveUpSeat(seat, ticket.PlayerId);
        else
            Auth.GiveUpLeftMatch();
        Forget();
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
        _question?.Hide();
        _ticket = null;
        MatchTicket.Discard();
        Page.CancelRound(ExpiryRound);
        Page.CancelRound(SearchRound);
        // Unless the player looks at the rooms of the local network meanwhile.
        if (!Menu.Main.Network.IsConnect)
            ConnectManager.StopP2p();
    }
}
