namespace project.game.page;

using Hexmarch;
using Kiv;
using project.game.request;

// The single-player page. Its two tabs are the campaign ("mapPage") and the endless maps ("challengePage").
public sealed partial class MainPage
{
    /// <summary>In a row of a map table: the file that the map's picture is taken from.</summary>
    [StateKey]
    public const string MAP_FILE = "mapFile";

    private const string CampaignType = "challenge";
    private const string EndlessType = "endless";
    private const int NoMap = -1;

    private int Difficulty => Common.GetUser()["extend"]["difficulty"].Int;

    public void RefreshSingleType(string type)
    {
        if (type == CampaignType)
        {
            RefreshChallenge(NoMap, mode: null);
        }
        else if (type == EndlessType)
        {
            RefreshEndless(NoMap);
        }
    }

    private void InitSingleEvents()
    {
        Page.OnClick(SHOW_SINGLE_PAGE, (string type) => OpenSinglePage(type));
        Page.OnEvent(SHOW_SINGLE_PAGE, UIEvent.Switch, (string type) => OpenSinglePage(type));
        Page.OnEvent(SHOW_SINGLE_PAGE, UIEvent.Back, CloseSinglePage);

        Page.OnClick(DIFFICULTY, () => Set(DIFFICULTY_SHOW, true));
        Page.OnEvent(DIFFICULTY, UIEvent.Close, () => Set(DIFFICULTY_SHOW, false));
        Page.OnEvent(DIFFICULTY, UIEvent.Switch, () => SelectDifficulty(Difficulty == 0 ? 1 : 0));
        Page.OnEvent(DIFFICULTY, UIEvent.Select, (int difficulty) => SelectDifficulty(difficulty));
        Page.OnEvent(DIFFICULTY, UIEvent.Add, () => SelectDifficulty(Difficulty + 1));
        Page.OnEvent(DIFFICULTY, UIEvent.Reduce, () => SelectDifficulty(Math.Max(Difficulty - 1, 0)));
    }

    /// <param name="type">empty for the tab that was open last</param>
    private void OpenSinglePage(string type)
    {
        if (type == "")
            type = state[SINGLE_TYPE].Exists ? state[SINGLE_TYPE].Text : CampaignType;
        ShowSinglePage(type);
        RefreshSingleType(type);
        if (type == CampaignType)
        {
            SelectNextCampaignMap();
        }
        else if (type == EndlessType)
        {
            OnEndlessOpened();
        }
    }

    private void ShowSinglePage(string type)
    {
        state[SINGLE_PAGE] = true;
        state[MAIN_PAGE] = false;
        state[SINGLE_TYPE] = type;
        state[MAP_PAGE] = type == CampaignType;
        state[CHALLENGE_PAGE] = type == EndlessType;
        View?.SetAnnouncementToPageMode();
        Page.RefreshUI();
    }

    private void CloseSinglePage()
    {
        state[SINGLE_PAGE] = false;
        state[MAP_PAGE] = false;
        state[CHALLENGE_PAGE] = false;
        View?.SetAnnouncementToDefaultMode();
        Set(MAIN_PAGE, true);
    }

    private void SelectDifficulty(int difficulty) =>
        GameRequest.SelectDifficulty(difficulty, _ => Common.RefreshData(null));

    private void Unset(string key)
    {
        state.Remove(key);
        Page.RefreshUI();
    }

    private static Json WithMapFile(Json row) => row.With(MAP_FILE, Game.Global.OfficialMapWithId(row["mapId"].Text));

    /// <summary>Empty for a map that was never won.</summary>
    private static string TimeText(Json milliseconds) =>
        milliseconds.Int > 0 ? DateTools.GetEasyFormatTime(milliseconds.Int / 1000) : "";
}
