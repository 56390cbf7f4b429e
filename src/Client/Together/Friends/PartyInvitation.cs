namespace project.core.view;

using Hexmarch.Engine;
using Hexmarch.Engine.Documents;
using Kiv;
using project.core.component;

/// <summary>Asks the player to join somebody's party. A newer invitation takes the place of an open one.</summary>
public sealed class PartyInvitation : DialogView
{
    private static readonly ElementSlot<PartyInvitation> Open = new();

    private PartyInvitation(Invitation invitation, Action<bool> answer)
    {
        AddClass("dialog-overlay");
        var frame = BuildFrame("组队邀请标题");
        frame.Panel.AddClass("player-dialog-panel");
        frame.OnDismiss(() => Answer(false));
        var purpose = invitation.Room == "" ? "组队邀请描述" : "PARTY_INVITES_TO_ROOM";
        PlayerDialog.AddFace(frame.Body, invitation.Inviter, new GameLabel(purpose));
        frame.AddAction("PARTY_DECLINE", "btn-cancel", () => Answer(false));
        frame.AddAction("PARTY_JOIN", "btn-confirm", () => Answer(true));

        void Answer(bool isAccepted)
        {
            Hide();
            answer(isAccepted);
        }
    }

    public static void Show(Invitation invitation, Action<bool> answer)
    {
        if (GetActiveRoot() is not { } root)
            return;
        // It also comes up as the menu opens.
        Overlays.Surprise();
        Open.Value?.Remove();
        Open.Value = root.Append(new PartyInvitation(invitation, answer));
        Open.Value.ShowDialog();
        ViewTools.Play(SoundType.Show);
    }

    public override void Hide() => AnimateOut(Remove);
}
