namespace project.game.page;

using Game.Spaces;
using Hexmarch;
using Kiv;
using project.core.view;
using project.game.define;
using Keys = CreatePage.Keys;
using Message = Game.Spaces.MakeSystemMessage;
using Request = Game.Spaces.MakeSystemEvent;

/// <summary>The page of the map maker: its palettes and tools. The map belongs to <see cref="MakeUISpace"/>.</summary>
public sealed class MakePage(BasePage page) : DraftPage(page, InitState())
{
    public const string PAGE_KEY = "MakePage";

    [StateKey]
    private const string MapNumber = "mapNumber";

    [EventKey]
    private const string Next = "next",
        Prev = "prev";

    /// <summary>Its other keys are those of the editor's page, which declares them.</summary>
    public static void RegisterRefData() => PageKeys.Declare(typeof(MakePage), PAGE_KEY);

    public override void OnInit()
    {
        PlatformLog.Info("OnInit");
        base.OnInit();
        Page.OnClick(Keys.Save, () => Page.Trigger(Request.Save));
        Page.OnClick(Next, () => LeaveMap(Request.Next));
        Page.OnClick(Prev, () => LeaveMap(Request.Prev));
        Page.OnClick(Keys.Test, () => Page.Trigger(Request.Test));
        Page.OnClick(Keys.SwitchType, (string layer) => RefreshType(layer));
        Page.Receive(CoreSystemMessage.GameConnect, ShowPalettes);
        Page.Receive(Message.Test, () => JumpTo("Single"));
        Page.Receive(Message.InfoMessage, (string text) => Toast.Info(text));
        Page.Receive(Message.ErrorMessage, (string text) => Toast.Error(text));
        Page.Receive(Message.MapNumber, (int number) => SetIfOther(MapNumber, number));
    }

    /// <summary>Ground, heights and roads are chosen and then painted; the other pieces are dragged out of the palette.</summary>
    public void RefreshType(string type)
    {
        if (type == Layer)
            return;
        Set(Keys.Type, type);
        Page.Trigger(Request.TypeEvent, type);
        state[Keys.HandleBrushShow] = type is Landforms or Terrains;
        state[Keys.HandleLinkShow] = type == Roads;
        state[Keys.HandleClearShow] = type != Terrains;
        if (type is Landforms or Terrains or Roads)
        {
            ChoosePiece(state[IndexKey(type)].Int);
            return;
        }
        Page.Trigger(Request.ClearEvent);
        RefreshHandle("select");
    }

    protected override void ChoosePiece(int row)
    {
        SetIfOther(IndexKey(Layer), row);
        SendPiece(row);
        RefreshHandle(Layer == Roads ? "link" : "brush");
    }

    protected override bool PressPiece(int row)
    {
        RefreshHandle("select");
        SendPiece(row);
        return true;
    }

    private static Json InitState() =>
        Json.Object()
            .With(Keys.AllowScroll, true)
            .With(Keys.LandformsIndex, 0)
            .With(Keys.TerrainsIndex, 0)
            .With(Keys.RoadsIndex, 0);

    private void ShowPalettes()
    {
        Common.Ready();
        FillPalettes(Define.LoadData("element", ElementInfo.fields).Where(row => row["key"].Text != MapWalls.WallKey));
        RefreshType(Landforms);
    }

    private void LeaveMap(SystemValue request) => LeaveMap("EDITOR_UNSAVED", () => Page.Trigger(request));

    private void SendPiece(int row) => Page.Trigger(Request.ElementEvent, state[ListKey(Layer)][row]["id"].Int);
}
