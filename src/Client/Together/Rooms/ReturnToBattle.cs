namespace project.game.page;

using Hexmarch;
using Kiv;
using Kiv.Ashwyrm;
using Kiv.Halvex;
using Kiv.Halvex.Network;
using project.core.component;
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

    private DecisionDialog? _question;
    private double _keptUntil,
        _searchEnds;
    private bool _hasEnded,
        _isServerAsked,
        _isReturning;

    /// <summary>The player has yet to decide.</summary>
    public bool IsAsking => _question is { Panel: not null };

    /// <summary>The stage's clock falls behind while the menu loads, and whoever keeps the seat does not wait for that.</summary>
    private static double Now => Environment.TickCount64 / 1000.0;

    private string TextOfQuestion => Texts.Translate("BATTLE_STILL_RUNNING_TEXT", Math.Ceiling(_keptUntil - Now));

    /// <summary>Asks who keeps the seat, and then the player.</summary>
    public void Offer()
    {
        if (MatchTicket.Find() is not { } ticket)
        {
            if (History.Prev() == CommonComponent.LoginScene && !IsOffline)
                Auth.LeftMatch((match, _) => OfferMissed(match));
            return;
        }
        if (PlayerRoom.InRoom())
            MatchTicket.Discard();
        else if (ticket.Seat is not null || !IsOffline)
            Search(ticket);
    }

    /// <summary>The game may have ended in a room whose battle has begun since. Only the server knows of it.</summary>
    private void OfferMissed(Json match)
    {
        if (IsGone || match["missedStart"].Text is not { Length: > 0 } start)
            return;
        MatchTicket.Keep(match["roomId"].Text, Convert.FromBase64String(start));
        if (MatchTicket.Find() is { } ticket)
            Search(ticket);
    }

    /// <summary>The server may hang, and its time with it. Once it answers, it says how long it still keeps the seat.</summary>
    public void OnConnectFailed()
    {
        if (!_isReturning)
            return;
        _isReturning = false;
        Page.CancelRound(ExpiryRound);
        Offer();
    }

    /// <summary>
    /// The line that has ended the battle here may still be broken, and while the player decides, the battle may end.
    /// </summary>
    private void Search(MatchTicket ticket)
    {
        _searchEnds = Now + (ticket.Seat is null ? ServerKeepsSeat : HostIsGoneAfter);
        Page.Every(SearchRound, AskAgainAfter, Ask);
        Ask();

        void Ask()
        {
            // The player has opened a room of their own, or the friends page, which needs the centre.
            if (PlayerRoom.InRoom() || (ticket.Seat is not null && ConnectManager.CenterClient.IsRuning))
                GiveUp(ticket);
            else if (ticket.Seat is { } seat)
                AskHost(ticket, seat);
            else
                AskServer(ticket);
        }
    }

    private void AskServer(MatchTicket ticket)
    {
        if (_isServerAsked)
            return;
        _isServerAsked = true;
        Auth.LeftMatch(
            (match, error) =>
            {
                _isServerAsked = false;
                var isKept = match["roomId"].Text == ticket.RoomId;
                int? seconds = isKept ? match["seconds"].Int : 0;
                if (!IsGone)
                    OnAnswered(ticket, error == "" ? seconds : null, match["hasEnded"].Flag);
            }
        );
    }

    private void AskHost(MatchTicket ticket, LocalSeat seat)
    {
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
        // While the player decides, a host that cannot be reached any more has ended the battle.
        ConnectManager.P2PRoomService.AskForSeat(
            seat,
            ticket.PlayerId,
            (seconds, hasEnded) => Page.Sync(() => OnAnswered(ticket, seconds ?? (IsAsking ? 0 : null), hasEnded))
        );
    }

    /// <param name="seconds">For which the seat is still kept; null when nobody has answered.</param>
    private void OnAnswered(MatchTicket ticket, int? seconds, bool hasEnded)
    {
        // An answer may still arrive when the player has decided. An open notice is read first.
        if (_isReturning || MatchTicket.Find() is null || (!IsAsking && ConfirmDialog.IsShowing))
            return;
        if (seconds > 0 && (!IsAsking || hasEnded != _hasEnded))
            OnFound(ticket, seconds.Value, hasEnded);
        else if (!IsAsking && (seconds == 0 || Now > _searchEnds))
            ForgetEnded();
        // In the last seconds it is the time that has run out, and the question says so.
        else if (IsAsking && seconds == 0 && Now + 2 * AskAgainAfter < _keptUntil)
            Withdraw("BATTLE_ENDED_MEANWHILE");
    }

    private void OnFound(MatchTicket ticket, int seconds, bool hasEnded)
    {
        _question?.Hide();
        _hasEnded = hasEnded;
        _keptUntil = Now + seconds;
        Page.CancelRound(ExpiryRound);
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
        MatchTicket.Discard();
        Page.CancelRound(ExpiryRound);
        Page.CancelRound(SearchRound);
        // The battle may have brought trophies since the menu opened.
        Rank.LoadTrophy();
        // Unless the player looks at the rooms of the local network meanwhile.
        if (!Menu.Main.Network.IsConnect)
            ConnectManager.StopP2p();
    }
}
