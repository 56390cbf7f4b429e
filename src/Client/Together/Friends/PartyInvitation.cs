namespace project.core.view;

using Hexmarch;
using Hexmarch.Engine.Documents;
using Kiv;

/// <summary>Asks the player to join somebody's party. A newer invitation takes the place of an open one.</summary>
public sealed class PartyInvitation : DialogView
{
    private static readonly ElementSlot<PartyInvitation> Open = new();

    private PartyInvitation(Json inviter, Action accept, Action decline)
    {
        AddClass("dialog-overlay");
        var frame = BuildFrame("组队邀请标题");
        frame.Panel.AddClass("player-dialog-panel");
        frame.OnDismiss(Decline);
        PlayerDialog.AddFace(frame.Body, inviter, new GameLabel("组队邀请描述"));
        frame.AddAction("PARTY_DECLINE", "btn-cancel", Decline);
        frame.AddAction(
            "PARTY_JOIN",
            "btn-confirm",
            () =>
            {
                Hide();
                accept();
            }
        );

        void Decline()
        {
            Hide();
            decline();
        }
    }

    public static void Show(Json inviter, Action accept, Action decline)
    {
        if (GetActiveRoot() is not { } root)
            return;
        Open.Value?.Remove();
        Open.Value = root.Append(new PartyInvitation(inviter, accept, decline));
        Open.Value.ShowDialog();
        ViewTools.Play(SoundType.Show);
    }

    public override void Hide() => AnimateOut(Remove);
}
