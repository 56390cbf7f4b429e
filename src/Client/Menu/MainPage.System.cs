namespace project.game.page;

using Hexmarch;
using Hexmarch.Engine;
using Kiv;
using project.core.component;
using project.core.view;
using project.core.view.richtext;

// What reaches the menu from outside: the end of loading, logout, announcements, campaigns, and links in their texts.
public sealed partial class MainPage
{
    /// <summary>The pages that the announcement bar makes room for.</summary>
    private static readonly string[] FullPages =
    [
        SINGLE_PAGE,
        WORKSHOP_PAGE,
        NETWORK_PAGE,
        BUILD_PAGE,
        ROOM_PAGE,
        UNIT_LIST_PAGE,
    ];

    private void InitSystemEvents()
    {
        Page.On(CommonComponent.Event.Logout, OnLogout);
        Page.On(CommonComponent.Event.LoadEnd, OnLoadEnd);
        Page.Receive(SystemMessage.ShowAnnouncement, (Json announcements) => ShowAnnouncements(announcements));
        Page.Receive(SystemMessage.HideAnnouncement, () => View?.HideAnnouncement());
        Page.Receive(SystemMessage.ShowCampaign, (Json list) => Set(CAMPAIGN_LIST, list.IsList ? list : Json.List()));
        Page.OnClick(SHOW_CAMPAIGN_PAGE, (int index) => ShowCampaign(index));
        RichTextActions.Default = OnLinkAction;
        InitConnectionEvents();
    }

    private void OnLogout()
    {
        StopChecks();
        Disconnect();
    }

    private void OnLoadEnd()
    {
        if (_fromGuideDialog)
        {
            _fromGuideDialog = false;
            OpenGuideDialog(onClose: ShowFirstTip);
        }
        else if (_fromRecordDialog)
        {
            _fromRecordDialog = false;
            ShowReplays();
        }
        else
        {
            FirstTip();
        }

        Common.GetCampaignList();
        Common.GetAnnouncementList();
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
        if (FullPages.Any(page => state[page].Flag))
            View?.SetAnnouncementToPageMode();
    }

    private void ShowCampaign(int index)
    {
        if (state[CAMPAIGN_LIST][index]["description"] is { Exists: true, Text: { Length: > 0 } markup })
            View?.ShowCampaign(markup, OnCampaignAction, claimState: null);
    }

    private static void OnCampaignAction(string action, string? argument)
    {
        LogTools.Log($"[Campaign] act={action} arg={argument}");
        OnLinkAction(action, argument);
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
