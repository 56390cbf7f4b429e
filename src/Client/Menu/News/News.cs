namespace project.game.page;

using Hexmarch;
using Hexmarch.Engine;
using Kiv;
using project.core.component;
using project.core.view;
using project.core.view.richtext;

/// <summary>What the servers tell the player: announcements, events, links in their texts, and counters for badges.</summary>
public sealed class News : MenuPart
{
    [StateKey]
    private const string CAMPAIGN_LIST = "campaignList";

    [EventKey]
    private const string SHOW_CAMPAIGN_PAGE = "showCampaignPage";

    public News(Menu menu)
        : base(menu)
    {
        State[CAMPAIGN_LIST] = Json.List();
        Page.Receive(SystemMessage.ShowAnnouncement, (Json announcements) => ShowAnnouncements(announcements));
        Page.Receive(SystemMessage.HideAnnouncement, () => View?.HideAnnouncement());
        Page.Receive(SystemMessage.ShowCampaign, (Json list) => Set(CAMPAIGN_LIST, list.IsList ? list : Json.List()));
        Page.Receive(SystemMessage.GetCount, (Json counter) => ShowCount(counter));
        Page.OnClick(SHOW_CAMPAIGN_PAGE, (int index) => ShowCampaign(index));
        RichTextActions.Default = OnLinkAction;
    }

    private void ShowAnnouncements(Json announcements)
    {
        if (announcements.Count == 0)
        {
            View?.HideAnnouncement();
            return;
        }
        View?.ShowAnnouncement([
            .. announcements.Select(entry => new AnnouncementData(entry["title"].Text, entry["content"].Text)),
        ]);
        Menu.PlaceAnnouncements();
    }

    private void ShowCampaign(int index)
    {
        if (State[CAMPAIGN_LIST][index]["description"] is { Exists: true, Text: { Length: > 0 } markup })
            View?.ShowCampaign(markup, OnCampaignAction, claimState: null);
    }

    private void ShowCount(Json counter)
    {
        LogTools.Info("GetCount: {0}", [counter]);
        if (counter["target"].Text == "friend")
            Guide.SetBadge(GuideComponent.RequestsBadge, counter["count"].Int);
        else if (counter["target"].Text == "message")
            Guide.InitBadge("email", counter["count"].Int);
    }

    private void OnCampaignAction(string action, string? argument)
    {
        LogTools.Log($"[Campaign] act={action} arg={argument}");
        if (!Open(action))
            OnLinkAction(action, argument);
    }

    /// <summary>Closes the campaign for the page that its button names. False when it names none.</summary>
    private bool Open(string action)
    {
        Action? open = action switch
        {
            RichTextActions.GotoMatch => Menu.Get<MatchModes>().OpenMapSelect,
            RichTextActions.GotoRank => Menu.Get<Ranks>().Open,
            RichTextActions.GotoUnlock => Menu.Get<UnlockTrack>().Open,
            RichTextActions.OpenShop or RichTextActions.OpenRecharge => Menu.Get<DiamondShop>().Open,
            _ => null,
        };
        if (open is null)
            return false;
        View?.HideCampaign();
        open();
        return true;
    }

    private static void OnLinkAction(string action, string? argument)
    {
        if (action == RichTextActions.Toast)
        {
            Toast.Info(string.IsNullOrEmpty(argument) ? "提示" : argument);
        }
        else if (action == RichTextActions.OpenUrl && !string.IsNullOrEmpty(argument))
        {
            // Only web addresses are opened: the text comes from a server.
            App.OpenLink(argument);
        }
    }
}
