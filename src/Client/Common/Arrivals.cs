namespace project.core.component;

using Hexmarch;
using Kiv.Halvex.Logic;
using project.core.define;
using project.core.view;

/// <summary>An invitation into a party.</summary>
/// <param name="Inviter">the public record of who invites</param>
/// <param name="Party">the token with which one joins</param>
/// <param name="Room">the id of the room that its captain was in; empty for none</param>
public sealed record Invitation(Json Inviter, string Party, string Room);

/// <summary>
/// What has come from other players, wherever the player is. Each scene says it in a line once its loading view has gone. Only the
/// menu asks (<c>PartyPanel</c>), so an invitation and the captain's call stay here until they are answered.
/// </summary>
public sealed class Arrivals(CommonComponent common)
{
    private readonly List<string> _news = [];
    private bool _isInvitationTold,
        _isCallTold;

    /// <summary>The latest one that the player has not answered.</summary>
    public Invitation? Invitation { get; private set; }

    /// <summary>Empty while the captain is in none.</summary>
    public string CaptainsRoom { get; private set; } = "";

    /// <summary>The player has yet to say whether to go into the captain's room.</summary>
    public bool IsCalled { get; private set; }

    /// <param name="name">whose news it is, where the text has a place for that</param>
    public void Tell(string text, string name = "")
    {
        _news.Add(string.Format(Texts.Translate(text), name));
        Show();
    }

    public void Invite(Invitation invitation)
    {
        Invitation = invitation;
        _isInvitationTold = false;
        Show();
    }

    public void Call(string room)
    {
        if (room == CaptainsRoom)
            return;
        CaptainsRoom = room;
        IsCalled = room != "";
        _isCallTold = false;
        Show();
    }

    public void AnswerInvitation() => Invitation = null;

    public void AnswerCall() => IsCalled = false;

    /// <summary>For the next account.</summary>
    public void Clear()
    {
        _news.Clear();
        AnswerInvitation();
        Call("");
    }

    /// <summary>Says what nobody has read yet.</summary>
    public void Show()
    {
        if (common.IsCovered)
            return;
        _news.ForEach(Toast.Info);
        _news.Clear();
        if (common.IsInMenu)
            return;
        if (Invitation is { } invitation && !_isInvitationTold)
        {
            _isInvitationTold = true;
            Toast.Info(string.Format(Texts.Translate("PARTY_INVITED"), invitation.Inviter[OtherUser.NickName].Text));
            SceneConnect.PutOffTeam(invitation.Party, invitation.Inviter[OtherUser.UserId].Text);
        }
        if (IsCalled && !_isCallTold)
        {
            _isCallTold = true;
            Toast.Info("PARTY_CAPTAIN_IN_ROOM");
        }
    }
}
