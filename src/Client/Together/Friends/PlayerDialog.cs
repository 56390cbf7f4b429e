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
    private readonly string _userId;
    private readonly DialogFrame _frame;

    private PlayerDialog(string userId)
    {
        _userId = userId;
        AddClass("dialog-overlay");
        _frame = BuildFrame("PLAYER_CARD");
        _frame.Panel.AddClass("player-dialog-panel");
        _frame.OnDismiss(Hide);
        _frame.Body.Append(new GameLabel("加载中"), "player-wait");
    }

    public static void Show(string userId)
    {
        if (!Auth.IsLogin())
        {
            Toast.Info("MENU_NEEDS_SERVER");
            return;
        }
        if (userId == "" || GetActiveRoot() is not { } root)
            return;
        var dialog = root.Append(new PlayerDialog(userId));
        dialog.ShowDialog();
        User.Detail(userId, (answer, _) => dialog.ShowPlayer(answer));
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

    private void ShowPlayer(Json answer)
    {
        var player = answer["user"];
        _frame.Body.Clear();
        if (!player.IsObject)
        {
            _frame.Body.Append(new GameLabel("PLAYER_UNKNOWN"), "player-wait");
            return;
        }

        var status = player[OtherUser.Status];
        var isFriend = status[OtherStatus.IsFriend].Flag;
        var note = isFriend
            ? new GameLabel(status[OtherStatus.Online].Flag ? "在线" : "离线")
            : GameLabel.Plain(string.Format(ViewTools.L("PROFILE_ID"), player[OtherUser.ShowId].Text));
        AddFace(_frame.Body, player, note);
        if (answer["list"].Count > 0)
        {
            var maps = string.Format(ViewTools.L("PLAYER_MAPS"), answer["list"].Count, answer["like"].Int);
            _frame.Body.Append(GameLabel.Plain(maps), "player-maps");
        }

        if (_userId == Auth.UserId)
            _frame.Body.Append(new GameLabel("PLAYER_IS_YOU"), "player-maps");
        else if (isFriend)
            _frame.Body.Append(new GameLabel("PLAYER_IS_FRIEND"), "player-maps");
        else
            _frame.AddAction("添加好友", "btn-confirm", AddFriend);
    }

    private void AddFriend()
    {
        GlobalComponentManager.single.Find<CommonComponent>()?.AddFriend(_userId);
        Toast.Info("好友申请消息");
        Hide();
    }
}
