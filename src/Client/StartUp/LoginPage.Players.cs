namespace project.core.page;

using Game.Managers;
using Hexmarch;
using Hexmarch.Backend;
using Kiv;
using project.core.view;

// Who plays: one of this computer's players, a new one, or somebody with a player code.
public sealed partial class LoginPage
{
    /// <summary>As the title shows them.</summary>
    private IReadOnlyList<KnownPlayer> _players = [];

    /// <summary>Whose saved code the server is looking at.</summary>
    private KnownPlayer? _player;

    /// <summary>The keys of those whose codes the server has refused since the title came up.</summary>
    private readonly HashSet<string> _refused = [];

    /// <summary>Whose progress a new account goes on with.</summary>
    private KnownPlayer? _former;

    public void GuestLoginFlow()
    {
        _former = null;
        BeginAnew();
    }

    private void BindPlayers()
    {
        Page.OnClick(Keys.ShowPlayers, OpenPlayers);
        Page.OnEvent(Keys.ShowPlayers, UIEvent.Close, () => Page.Set(Keys.PlayersShow, false));
        Page.OnEvent(Keys.ShowPlayers, UIEvent.Select, (int index) => PlayAs(_players[index]));
        Page.OnClick(Keys.LoginGuest, GuestLoginFlow);
        Page.OnClick(Keys.LoginCodeLogin, AskForCode);
    }

    private void ShowPlayers()
    {
        if (Project.Single)
            return;
        KnownPlayers.FindFormer();
        _players = KnownPlayers.Listed;
        state[Keys.PlayAs] = _players.Count > 0 ? _players[0].Name : "";
        var rows = _players.Select(player =>
            Json.Object()
                .With(Keys.Name, player.Name)
                .With(Keys.Avatar, player.Avatar)
                .With(Keys.Place, PlaceOf(player))
        );
        Page.Set(Keys.Players, Json.List(rows));
    }

    /// <summary>Since the title came up, the server may have said who else was here before there were player codes.</summary>
    private void OpenPlayers()
    {
        ShowPlayers();
        Page.Set(Keys.PlayersShow, true);
    }

    /// <summary>What tells the player from others on the list; empty when the name does.</summary>
    private string PlaceOf(KnownPlayer player)
    {
        if (player.Server == KnownPlayers.OfOld)
            return "LOGIN_BEFORE_UPDATE";
        if (player.Server != KnownPlayers.Address)
            return player.Server;
        var hasNamesake = _players.Any(other => other.Name == player.Name && other.Key != player.Key);
        return hasNamesake ? player.Id : "";
    }

    private void PlayAsLast()
    {
        if (KnownPlayers.Listed is [var last, ..])
            PlayAs(last);
        else
            GuestLoginFlow();
    }

    private void PlayAs(KnownPlayer player)
    {
        state[Keys.PlayersShow] = false;
        if (player.Code == "")
            AskForCode();
        else if (player.Server == KnownPlayers.Address)
            LogIn(player);
        else
            AskWhoseServer(player);
    }

    private void LogIn(KnownPlayer player)
    {
        _player = player;
        _former = null;
        StartLogin("登陆中", () => Page.Trigger(SystemEvent.CodeLogin, player.Code));
    }

    /// <summary>Only the player can tell a stranger's server from a friend's that has a new address.</summary>
    private void AskWhoseServer(KnownPlayer player)
    {
        var (question, no, yes) =
            player.Server == KnownPlayers.OfOld
                ? ("LOGIN_PLAYED_BEFORE", "LOGIN_NEW_HERE", "LOGIN_KNOWN_HERE")
                : ("LOGIN_SERVER_MOVED", "LOGIN_OTHER_SERVER", "LOGIN_SAME_SERVER");
        ConfirmDialog.Choose(
            "LOGIN_NEW_SERVER",
            Texts.Translate(question, player.Server),
            no,
            yes,
            isKnown =>
            {
                if (isKnown)
                    LogIn(player);
                else
                    Page.Set(Keys.PlayersShow, true);
            }
        );
    }

    private void AskForCode()
    {
        Page.Set(Keys.PlayersShow, false);
        View?.ShowLoginCode(code =>
        {
            _player = _former = null;
            StartLogin("登陆中", () => Page.Trigger(SystemEvent.CodeLogin, code));
        });
    }

    private void BeginAnew()
    {
        _player = null;
        Page.Set(Keys.PlayersShow, false);
        StartLogin("登陆中", () => Page.Trigger(SystemEvent.GuestLogin));
    }

    /// <summary>
    /// The player may have a new code. Or the server has lost the account, or is another one at the same address.
    /// </summary>
    private bool IsCodeRefused(string error)
    {
        if (_player is not { } player || error is not ("CODE_ERROR" or "AUTH_ERROR"))
            return false;
        _player = null;
        SetBusy(false);
        // Whoever has gone on with a new account finds the former one again when the server has its own data back, or on the other
        // network where a server has this address.
        _refused.Add(player.Key);
        var accounts = KnownPlayers.LoginsOf(player);
        if (accounts.FirstOrDefault(known => !_refused.Contains(known.Key)) is { } other)
        {
            LogIn(other);
            return true;
        }
        ConfirmDialog.Choose(
            "LOGIN_CODE_REFUSED",
            Texts.Translate("LOGIN_CODE_REFUSED_TEXT", player.Name),
            "LOGIN_GO_ON_HERE",
            "LOGIN_ENTER_CODE",
            hasCode =>
            {
                if (hasCode)
                {
                    AskForCode();
                }
                else
                {
                    _former = accounts.FirstOrDefault(known => known.Id != "", player);
                    BeginAnew();
                }
            }
        );
        return true;
    }

    /// <summary>Before the new account's profile is opened.</summary>
    private void BringProgress()
    {
        if (_former is not null)
            KnownPlayers.TakeOver(_former);
    }

    /// <summary>The server has given the new account a name and a picture.</summary>
    private static void BringName(KnownPlayer former)
    {
        GameSingleManager.single.SaveUserName(former.Name, callback: null);
        GameSingleManager.single.SaveUserAvatar(former.Avatar, callback: null);
    }
}
