namespace project.core.component;

using Hexmarch;
using Kiv.Halvex.Logic;
using project.core.define;
using project.core.view;

/// <summary>An invitation into a party.</summary>
/// <param name="Inviter">the public record of who invites</param>
/// <param name="Party">the token with which one joins</param>
/// <param name="Room">the id of the room that its captain was in; empty for none</param>
public sealed record Invitation(Json Inviter, string Party, string Room)
{
    public string InviterId => Inviter[OtherUser.UserId].Text;

    /// <summary>A scene without a menu has said it in a line.</summary>
    public bool IsTold { get; set; }
}

/// <summary>
/// What has come from other players, wherever the player is. Each scene says it in a line once its loading view has gone. Only the
/// menu asks (<c>PartyPanel</c>), so an invitation and the captain's call stay here until they are answered.
/// </summary>
public sealed class Arrivals(CommonComponent common)
{
    private readonly List<string> _news = [];
    private readonly List<Invitation> _invitations = [];
    private bool _isCallTold;

    /// <summary>The first one that the player has not answered. The others wait for that, so that each friend hears an answer.</summary>
    public Invitation? Invitation => _invitations.FirstOrDefault();

    /// <summary>Empty while the captain is in none.</summary>
    public string CaptainsRoom { get; private set; } = "";

    /// <summary>The player has yet to say whether to go into the captain's room.</summary>
    public bool IsCalled { get; private set; }

    /// <param name="name">whose news it is, where the text has a place for that</param>
    public void Tell(string text, string name = "")
    {
        _news.Add(Texts.Translate(text, name));
        Show();
    }

    public void Invite(Invitation invitation)
    {
        // A friend who invites again may be in another room by now.
        var former = _invitations.FindIndex(other => other.InviterId == invitation.InviterId);
        if (former >= 0)
            _invitations[former] = invitation;
        else
            _invitations.Add(invitation);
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

    public void AnswerInvitation() => _invitations.RemoveAt(0);

    public void AnswerCall() => IsCalled = false;

    /// <summary>For the next account.</summary>
    public void Clear()
    {
        _news.Clear();
        _invitations.Clear();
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
        foreach (var invitation in _invitations.Where(invitation => !invitation.IsTold))
        {
            invitation.IsTold = true;
            Toast.Info(Texts.Translate("PARTY_INVITED", invitation.Inviter[OtherUser.NickName].Text));
            SceneConnect.PutOffTeam(invitation.Party, invitation.InviterId);
        }
        if (IsCalled && !_isCallTold)
        {
            _isCallTold = true;
            Toast.Info("PARTY_CAPTAIN_IN_ROOM");
        }
    }
}
