namespace project.core.view;

using Hexmarch;
using Hexmarch.Engine.Documents;
using Kiv;

/// <summary>Asks the player to join somebody's party. A newer invitation takes the place of an open one.</summary>
public sealed class PartyInvitation : DialogView
{
    private static readonly ElementSlot<PartyInvitation> Open = new();

    private PartyInvitation(Json inviter, Action accept)
    {
        AddClass("dialog-overlay");
        var frame = BuildFrame("组队邀请标题");
        frame.Panel.AddClass("player-dialog-panel");
        frame.OnDismiss(Hide);
        PlayerDialog.AddFace(frame.Body, inviter, new GameLabel("组队邀请描述"));
        frame.AddAction("PARTY_DECLINE", "btn-cancel", Hide);
        frame.AddAction(
            "PARTY_JOIN",
            "btn-confirm",
            () =>
            {
                Hide();
                accept();
            }
        );
    }

    public static void Show(Json inviter, Action accept)
    {
        if (GetActiveRoot() is not { } root)
            return;
        Open.Value?.Remove();
        Open.Value = root.Append(new PartyInvitation(inviter, accept));
        Open.Value.ShowDialog();
        ViewTools.Play(SoundType.Show);
    }

    public override void Hide() => AnimateOut(Remove);
}
