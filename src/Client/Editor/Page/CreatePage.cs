namespace project.game.page;

using Game.Spaces;
using Hexmarch;
using Kiv;
using project.core.component;
using project.core.request;
using project.core.view;
using project.game.define;
using project.game.request;
using Message = Game.Spaces.CreateSystemMessage;
using Request = Game.Spaces.CreateSystemEvent;

/// <summary>
/// The page of the map editor: palettes, tools, the selected element's details, the map's settings and its events. The
/// map itself belongs to <see cref="CreateUISpace"/>; every change goes there at once.
/// </summary>
public sealed partial class CreatePage(BasePage page) : DraftPage(page, InitState())
{
    public const string PAGE_KEY = "CreatePage";

    /// <summary>The editor's last message. The next one replaces it, so that "Checking" ends with its result.</summary>
    private string _tip = "";

    private Json MapInfo => state[Keys.MapInfo];

    public override void OnInit()
    {
        base.OnInit();
        OnActions();
        OnTools();
        OnDetails();
        OnSettings();
        OnEvents();
        Page.Receive(CoreSystemMessage.GameConnect, InitData);
        Page.Receive(Message.Kind, (string kind) => Set(Keys.MapKind, kind));
        Page.Receive(Message.MapInfo, (Json map) => Set(Keys.MapInfo, map));
        Page.Receive(Message.NewContent, (string file) => TellNewContent(file));
        Page.Receive(Message.InfoMessage, (string text) => ShowTip(text));
        Page.Receive(Message.ErrorMessage, (string text) => ShowError(text));
        Page.Receive(Message.Problem, (string text) => ShowProblem(text));
        Page.Receive(
            SingleSystemMessage.MapError,
            (string text) => ConfirmDialog.Force("提示", text, () => JumpTo("Main"))
        );
        Page.On(CommonComponent.Event.LoadEnd, Page.RefreshUI);
    }

    public override void OnDestroy()
    {
        base.OnDestroy();
        Common.RegisterLoginBack(null);
    }

    private static Json InitState() =>
        Json.Object()
            .With(Keys.AllowScroll, true)
            .With(Keys.HandleShow, true)
            .With(Keys.LandformsIndex, 0)
            .With(Keys.TerrainsIndex, 0)
            .With(Keys.RoadsIndex, 0)
            .With(Keys.DecorationsIndex, 0)
            .With(Keys.OwnerList, OwnerList())
            .With(Keys.TeamList, TeamList());

    private void InitData()
    {
        Common.Ready();
        var elements = Define.LoadData("element", ElementInfo.fields);
        Define.LoadRefererData("element", "id", ElementInfo.fields);
        FillPalettes(elements);
        RefreshType(Landforms);
        Common.RegisterLoginBack(RefreshAllData);
        if (CoreRequest.CoreApi.IsLogin())
            RefreshAllData();
        Page.RefreshUI();
    }

    private void RefreshAllData() => GameRequest.Characters(characters => state[Keys.CharacterList] = characters);

    private void OnActions()
    {
        (string EventKey, SystemValue Request)[] actions =
        [
            (Keys.Save, Request.Save),
            (Keys.Check, Request.Check),
            (Keys.Test, Request.Test),
            (Keys.SaveOfficial, Request.SaveOfficial),
            (Keys.TestOfficial, Request.TestOfficial),
        ];
        foreach (var (eventKey, request) in actions)
            Page.OnClick(eventKey, () => Page.Trigger(request));
        Page.Receive(Message.Test, (string mapType) => StartTest(mapType));
    }

    private void ShowProblem(string text)
    {
        SetIfOther(Keys.Problem, text);
        if (text.Length == 0)
            return;
        Toast.Dismiss(_tip);
        ViewTools.Play(SoundType.Hit);
    }

    private void ShowTip(string text)
    {
        Toast.Dismiss(_tip);
        _tip = text;
        Toast.Info(text);
    }

    private void ShowError(string text)
    {
        Toast.Dismiss(_tip);
        Toast.Error(text);
    }

    private static void TellNewContent(string file) =>
        ConfirmDialog.Alert("提示", Texts.Translate("EDITOR_NEW_CONTENT", file));

    private void StartTest(string mapKind)
    {
        if (mapKind == "Castle")
        {
            JumpTo("Castle");
            return;
        }
        Action<int, Action<bool>>? select = mapKind switch
        {
            "Single" => GameRequest.SelectSingleMap,
            "Challenge" => GameRequest.SelectChallengeMap,
            "Endless" => GameRequest.SelectEndlessMap,
            "Local" => GameRequest.SelectLocalMap,
            "Match" => (id, done) => GameRequest.SelectMatchMap(id, MapInfo["no"].Text, done),
            _ => null,
        };
        select?.Invoke(MapInfo["id"].Int, _ => JumpTo("Single"));
    }

    /// <summary>A panel that a click under its event key opens and its Close closes.</summary>
    private void OnPanel(string eventKey, string flag, Action? open)
    {
        if (open is not null)
            Page.OnClick(eventKey, open);
        Page.OnEvent(eventKey, UIEvent.Close, () => Set(flag, false));
    }
}
