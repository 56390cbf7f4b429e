namespace project.game.page;

using Hexmarch;
using Kiv;
using Message = Game.Spaces.CreateSystemMessage;
using Request = Game.Spaces.CreateSystemEvent;

// The selected element: its numbers and name, its owner's settings, and its paths.
public sealed partial class CreatePage
{
    private const string AllPositions = "allPositions";
    private const int LongestName = 15,
        LargestNumber = 999999,
        Teams = 4;

    private static readonly string[] NumberKeys =
    [
        "coinValue",
        "number",
        "openWaitTime",
        "openSustainedTime",
        "addHealth",
        "health",
        "delayTime",
        "shieldHealth",
        "dispatchValue",
        "intervalTime",
    ];

    /// <summary>The entry of "allPositions" whose path is being picked.</summary>
    private int selectIndex;

    private Json Detail => state["elementDetail"]["detail"];

    private static Json OwnerList()
    {
        var computers = Enumerable
            .Range(2, MapDraft.Seats - 1)
            .Select(side => Choice(side, $"EVENT_BINDLING_AI{side - 1}", $"Player{side}"));
        return Json.List([Choice(0, "EDITOR_NOBODY", "None"), Choice(1, "EDITOR_PLAYER", "Player1"), .. computers]);
    }

    private static Json TeamList() =>
        Json.List([
            Choice(0, "EDITOR_NO_TEAM", "None"),
            .. Enumerable.Range(1, Teams).Select(team => Choice(team, $"EDITOR_TEAM_{team}", $"Team{team}")),
        ]);

    private static Json Choice(int value, string name, string color) =>
        Json.Object().With("value", value).With("name", name).With("color", color);

    private void OnDetails()
    {
        Page.Receive(Message.SelectElement, (Json record) => ShowDetail(record));
        Page.Receive(Message.CancelElement, CloseDetail);
        Page.OnEvent("changeDetail", UIEvent.Close, CloseDetail);
        Page.OnChange("changeDetail", (string key, string value) => ChangeDetail(key, value));
        Page.OnChange("changeDetail", (string key, int value) => ChangeDetail(key, $"{value}"));
        Page.OnChange("changeDetail", (string key, bool value) => SaveDetail(Detail, key, value));
        Page.OnClick("changeDetail", (string key) => OpenDetail(key));

        Page.OnEvent("changeDetail", UIEvent.Add, (string key) => AddPath(key));
        Page.OnEvent("changeDetail", UIEvent.Del, (int index) => RemovePath(index));
        Page.OnClick("changeDetail", (string key, int index) => PickPath(key, index));
        Page.Receive(Message.SelectPositions, (string path) => TakePath(path));
        Page.Receive(Message.SelectPosition, (string cell) => TakePosition(cell));
        foreach (var end in (UIEvent[])[UIEvent.Confirm, UIEvent.Cancel])
        {
            Page.OnEvent("selectPositionsHandle", end, EndPathPick);
            Page.OnEvent("selectPositionHandle", end, EndPositionPick);
        }

        Page.OnChange("changePlayer", (string key, string value) => SaveDetail(Detail["player"], key, value));
        Page.OnChange("changeAi", (string key, string value) => SaveDetail(Detail["player"], key, value));
        Page.OnChange("changeAi", (string key, int value) => SaveDetail(Detail["player"], key, value));
        Page.OnClick("changeAi", (string key) => Set("characterShow", key == "characterId"));
        Page.OnClick("changeCharacter", (int row) => ChooseCharacter(row));
        OnPanel("changePlayer", "playerShow", open: null);
        OnPanel("changeAi", "aiShow", open: null);
        OnPanel("changeCharacter", "characterShow", open: null);
    }

    private void ShowDetail(Json record)
    {
        state["elementDetail"] = record;
        state["elementInfo"] = Define.GetRefererData("element", record["id"].Text);
        // The panel shows a row for each setting that the element has, also while its value is empty.
        var rows = Json.Object();
        foreach (var key in Detail.Keys)
            rows[key] = true;
        state["detailRows"] = rows;
        Set("detailShow", true);
    }

    private void CloseDetail()
    {
        if (!state["detailShow"].Flag)
            return;
        Set("detailShow", false);
        Page.Trigger(Request.CancelElement);
    }

    private void ChangeDetail(string key, string value)
    {
        if (Detail[key].Text == value)
            return;
        if (key == "name" && value.Length > LongestName)
            Page.RefreshUI();
        else
            SaveDetail(Detail, key, NumberKeys.Contains(key) ? AsNumber(value) : value);
    }

    private static string AsNumber(string text)
    {
        if (!text.All(char.IsAsciiDigit))
            return "";
        return text.TrimStart('0').Length > $"{LargestNumber}".Length ? $"{LargestNumber}" : text;
    }

    private void SaveDetail(Json settings, string key, Json value)
    {
        if (!settings.IsObject)
            return;
        settings[key] = value;
        SaveElement();
    }

    private void SaveElement()
    {
        Page.Trigger(Request.SaveElement, state["elementDetail"]);
        Page.RefreshUI();
    }

    private void OpenDetail(string key)
    {
        switch (key)
        {
            case "player":
                OpenOwner();
                break;
            case "positions":
                ShowPathPick();
                Page.Trigger(Request.SelectPositions);
                break;
            case "position":
                ShowPick("selectPositionShow", true);
                Page.Trigger(Request.SelectPosition);
                break;
        }
    }

    private void OpenOwner()
    {
        var isComputer = Detail["identity"].Int != 1;
        Set(isComputer ? "aiShow" : "playerShow", true);
        var characterId = Detail["player"]["characterId"].Int;
        var row = state["characterList"].ToList().FindIndex(character => character["cId"].Int == characterId);
        if (isComputer && row >= 0)
            ShowCharacter(row);
    }

    private void ShowCharacter(int row) =>
        state.With("characterInfo", state["characterList"][row]).With("characterIndex", row);

    private void ChooseCharacter(int row)
    {
        if (state["characterList"][row] is not { Exists: true } character)
            return;
        ShowCharacter(row);
        SaveDetail(Detail["player"], "characterId", character["cId"].Int);
    }

    private void AddPath(string key)
    {
        if (key != AllPositions)
            return;
        Detail.ListAt(AllPositions).Add("");
        SaveElement();
    }

    private void RemovePath(int index)
    {
        if (Detail[AllPositions].RemoveAt(index))
            SaveElement();
    }

    private void PickPath(string key, int index)
    {
        if (key != AllPositions)
            return;
        selectIndex = index;
        ShowPathPick();
        Page.Trigger(Request.SelectPositions, index);
    }

    private void TakePath(string path)
    {
        if (Detail.Has("positions"))
            Detail["positions"] = path;
        else if (Detail[AllPositions] is { IsList: true } paths && selectIndex < paths.Count)
            paths[selectIndex] = path;
        SaveElement();
        EndPathPick();
    }

    private void TakePosition(string cell)
    {
        SaveDetail(Detail, "position", cell);
        EndPositionPick();
    }

    private void ShowPathPick()
    {
        state["selectPositionType"] = Detail["selectPositionsType"];
        ShowPick("selectPositionsShow", true);
    }

    private void EndPathPick()
    {
        ShowPick("selectPositionsShow", false);
        Page.Trigger(Request.CancelPositions);
    }

    private void EndPositionPick()
    {
        ShowPick("selectPositionShow", false);
        Page.Trigger(Request.CancelPosition);
    }

    /// <summary>The tools and the details are hidden while the player picks a cell or a path.</summary>
    private void ShowPick(string flag, bool isPicking)
    {
        state.With("handleShow", !isPicking).With("detailShow", !isPicking);
        Set(flag, isPicking);
    }
}
