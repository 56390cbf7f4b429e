namespace project.core.view;

using Hexmarch;
using Hexmarch.Engine.Documents;
using Kiv;
using Kiv.Ashwyrm;
using project.core.component;
using project.core.define;

/// <summary>
/// Another player's card, from anywhere that names players. It asks for a friendship; friends see what the other is doing.
/// </summary>
public sealed class PlayerDialog : DialogView
{
    private readonly DialogFrame _frame;

    private PlayerDialog()
    {
        AddClass("dialog-overlay");
        _frame = BuildFrame("PLAYER_CARD");
        _frame.Panel.AddClass("player-dialog-panel");
        _frame.OnDismiss(Hide);
    }

    /// <param name="userId">Or the beginning of a name, which may fit several players.</param>
    public static void Show(string userId)
    {
        if (!Auth.IsLogin())
        {
            Toast.Info("MENU_NEEDS_SERVER");
            return;
        }
        if (userId == "" || GetActiveRoot() is not { } root)
            return;
        var dialog = root.Append(new PlayerDialog());
        dialog.ShowDialog();
        dialog.Load(userId);
    }

    public override void Hide() => AnimateOut(Remove);

    /// <summary>The picture and the name of a player, with a line below. What players wrote is never markup.</summary>
    public static Element AddFace(Element parent, Json player, GameLabel? note)
    {
        var row = parent.Append("player-face");
        var avatar = row.Append("player-face-ring").Append(new IconView(), "player-face-avatar");
        if (player[OtherUser.Avatar].Text is not { Length: > 0 } key || !avatar.Load("Avatar", key))
            avatar.Load("Avatar", "adult_1");
        var lines = row.Append("player-face-lines");
        lines.Append(GameLabel.Plain(player[OtherUser.NickName].Text), "player-face-name");
        if (note is not null)
            lines.Append(note, "player-face-note");
        return row;
    }

    private void Load(string userId)
    {
        _frame.Body.Clear();
        _frame.Body.Append(new GameLabel("加载中"), "player-wait");
        User.Detail(userId, (answer, _) => ShowAnswer(answer));
    }

    private void ShowAnswer(Json answer)
    {
        var found = answer["players"];
        if (found.Count == 1)
        {
            Load(found[0][OtherUser.UserId].Text);
            return;
        }
        _frame.Body.Clear();
        if (answer["user"].IsObject)
            ShowPlayer(answer["user"], answer);
        else if (found.Count > 0)
            ShowChoice(found);
        else
            _frame.Body.Append(new GameLabel("PLAYER_UNKNOWN"), "player-wait");
    }

    private void ShowChoice(Json players)
    {
        var list = _frame.Body.Append(new ScrollView(), "player-choice");
        foreach (var player in players)
        {
            var row = AddFace(list, player, IdOf(player));
            row.AddClass("player-choice-row");
            row.OnClick(SoundType.Click, () => Load(player[OtherUser.UserId].Text));
        }
    }

    private static GameLabel IdOf(Json player) =>
        GameLabel.Plain(Texts.Translate("PROFILE_ID", player[OtherUser.ShowId].Text));

    private void ShowPlayer(Json player, Json answer)
    {
        var userId = player[OtherUser.UserId].Text;
        var status = player[OtherUser.Status];
        var isFriend = status[OtherStatus.IsFriend].Flag;
        AddFace(
            _frame.Body,
            player,
            isFriend ? new GameLabel(status[OtherStatus.Online].Flag ? "在线" : "离线") : IdOf(player)
        );
        if (answer["list"].Count > 0)
        {
            var maps = Texts.Translate("PLAYER_MAPS", answer["list"].Count, answer["like"].Int);
            AddNote(GameLabel.Plain(maps));
        }

        if (userId == Auth.UserId)
        {
            AddNote(new("PLAYER_IS_YOU"));
        }
        else if (isFriend)
        {
            AddNote(new("PLAYER_IS_FRIEND"));
        }
        else if (status["isAsked"].Flag)
        {
            AddNote(new("FRIEND_ASKED"));
            _frame.AddAction("FRIEND_TAKE_BACK", "btn-cancel", () => Act(() => FriendComponent.TakeBack(userId)));
        }
        else if (status["isAsking"].Flag)
        {
            AddNote(new("FRIEND_ASKS"));
            _frame.AddAction("FRIEND_ACCEPT", "btn-confirm", () => Act(() => FriendComponent.Accept(userId)));
        }
        else if (status.IsObject)
        {
            _frame.AddAction("添加好友", "btn-confirm", () => Act(() => FriendComponent.Ask(userId)));
        }
    }

    private void AddNote(GameLabel text) => _frame.Body.Append(text, "player-maps");

    private void Act(Action action)
    {
        action();
        Hide();
    }
}
