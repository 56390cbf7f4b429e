namespace project.game.page;

using System.Numerics;
using Game.Defines;
using Hexmarch;
using Kiv;
using project.core.view;
using project.game.view;
using EditMode = Game.Spaces.CastleGameSpace.EditMode;
using Message = Game.Spaces.CastleSystemMessage;
using Request = Game.Spaces.CastleSystemEvent;

/// <summary>The page of the castle. It shows what the scene reports and passes every button on to it.</summary>
public sealed class CastlePage : NodePage
{
    private readonly BasePage Page;
    private readonly CloseGuard _closeGuard;
    private string _phase = "";
    private bool _hasUnsavedWork;

    public CastlePage(BasePage page)
    {
        Page = page;
        page.RegisterRootPage(this, InitState());
        _closeGuard = new(() => _hasUnsavedWork);
    }

    public Json state { get; private set; } = Json.Object();

    private static CastleView? View => ViewRoot.Get<CastleView>();

    public Json InitState() => state = Json.Object();

    public void OnInit()
    {
        Page.Receive(Message.Phase, (string phase) => ShowPhase(phase));
        Page.Receive(Message.Army, (int troops) => View?.SetArmy(troops));
        Page.Receive(Message.Time, (int seconds) => View?.SetTime(seconds));
        Page.Receive(Message.Destruction, (int percent) => View?.SetDestruction(percent));
        Page.Receive(
            Message.Result,
            (Json result) =>
            {
                // Whoever was asked whether to leave the raid no longer needs to answer.
                ConfirmDialog.Withdraw();
                View?.ShowResult(
                    result["stars"].Int,
                    result["pct"].Int,
                    Raise(Request.Quit),
                    onAgain: Raise(Request.Search),
                    onRebuild: Raise(Request.Back) + Raise(Request.Edit)
                );
            }
        );
        Page.Receive(Message.Dropped, (object? pixel) => TakeBack((Vector2)pixel!));
        Page.Receive(Message.EditTip, (Json tip) => View?.SetEditTip(tip["tip"].Text, tip["warn"].Flag));
        Page.Receive(Message.Palette, (Json ids) => ShowPalette(ids));
        Page.Receive(Message.Unsaved, (bool isUnsaved) => _hasUnsavedWork = isUnsaved);
    }

    public void OnDestroy() => _closeGuard.Dispose();

    private static CastleView.BuildingOption OptionOf(int id) =>
        GameCoreManager.single.GetElement(id) is { } element
            ? new(id, Define.GetRefererData("element", $"{id}")["name"].Text, element.Key)
            : new(id, $"{ViewTools.L("MENU_BUILDINGS")}{id}", Kind: "");

    private void ShowPhase(string phase)
    {
        _phase = phase;
        switch (phase)
        {
            case "home":
                View?.ShowHome(Raise(Request.Edit), Raise(Request.Search), Leave);
                break;
            case "scout":
                View?.ShowScout(Raise(Request.Attack), Raise(Request.Back));
                break;
            case "edit":
                View?.ShowEdit(Raise(Request.Save), Discard);
                View?.SetEditTools(
                    Choose(EditMode.Drag),
                    Choose(EditMode.Road),
                    Choose(EditMode.Clear),
                    Choose(EditMode.Wall),
                    Choose(EditMode.ClearWall)
                );
                break;
            case "attack":
                View?.ShowAttack();
                break;
        }
    }

    private void ShowPalette(Json ids) =>
        View?.SetBuildingPalette(
            [.. ids.Select(id => OptionOf(id.Int))],
            id => Page.Trigger(Request.PickBuilding, id),
            Raise(Request.PlaceDrop)
        );

    /// <summary>A building that is dragged off the land and onto the palette is gone.</summary>
    private void TakeBack(Vector2 pixel)
    {
        if (View?.IsOverPalette(pixel) == true)
            Page.Trigger(Request.TakeBack);
    }

    private void Leave() =>
        ConfirmDialog.AskIf(_phase == "attack", "BATTLE_LEAVE", "CASTLE_ASK_LEAVE", Raise(Request.Quit));

    private void Discard() =>
        ConfirmDialog.AskIf(_hasUnsavedWork, "CASTLE_DISCARD", "CASTLE_ASK_DISCARD", Raise(Request.Back));

    private Action Raise(SystemValue request) => () => Page.Trigger(request);

    private Action Choose(EditMode mode) => () => Page.Trigger(Request.EditMode, (int)mode);
}
