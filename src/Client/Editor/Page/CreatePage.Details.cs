namespace project.game.page;

using Hexmarch;
using Kiv;
using Message = Game.Spaces.CreateSystemMessage;
using Request = Game.Spaces.CreateSystemEvent;

// The selected element: its numbers and name, its owner's settings, and its paths.
public sealed partial class CreatePage
{
    private const int LargestNumber = 999999,
        Teams = 4;

    private static readonly string[] NumberKeys =
    [
        "coinValue",
        "number",
        Keys.OpenWaitTime,
        Keys.OpenSustainedTime,
        Keys.AddHealth,
        Keys.Health,
        Keys.DelayTime,
        "shieldHealth",
        "dispatchValue",
        Keys.IntervalTime,
    ];

    /// <summary>The entry of "allPositions" whose path is being picked.</summary>
    private int selectIndex;

    private Json Detail => state[Keys.ElementDetail]["detail"];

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
        Json.Object().With(Keys.Value, value).With("name", name).With(Keys.Color, color);

    private void OnDetails()
    {
        Page.Receive(Message.SelectElement, (Json record) => ShowDetail(record));
        Page.Receive(Message.CancelElement, CloseDetail);
        Page.OnEvent(Keys.ChangeDetail, UIEvent.Close, FinishDetail);
        Page.OnChange(Keys.ChangeDetail, (string key, string value) => ChangeDetail(key, value));
        Page.OnChange(Keys.ChangeDetail, (string key, int value) => ChangeDetail(key, $"{value}"));
        Page.OnChange(Keys.ChangeDetail, (string key, bool value) => SaveDetail(Detail, key, value));
        Page.OnClick(Keys.ChangeDetail, (string key) => OpenDetail(key));

        Page.OnEvent(Keys.ChangeDetail, UIEvent.Add, (string key) => AddPath(key));
        Page.OnEvent(Keys.ChangeDetail, UIEvent.Del, (int index) => RemovePath(index));
        Page.OnClick(Keys.ChangeDetail, (string key, int index) => PickPath(key, index));
        Page.Receive(Message.SelectPositions, (string path) => TakePath(path));
        Page.Receive(Message.SelectPosition, (string cell) => TakePosition(cell));
        foreach (var end in (UIEvent[])[UIEvent.Confirm, UIEvent.Cancel])
        {
            Page.OnEvent(Keys.SelectPositionsHandle, end, EndPathPick);
            Page.OnEvent(Keys.SelectPositionHandle, end, EndPositionPick);
        }

        Page.OnChange(Keys.ChangePlayer, (string key, string value) => SaveDetail(Detail[Keys.Player], key, value));
        Page.OnChange(Keys.ChangeAi, (string key, string value) => SaveDetail(Detail[Keys.Player], key, value));
        Page.OnChange(Keys.ChangeAi, (string key, int value) => SaveDetail(Detail[Keys.Player], key, value));
        Page.OnClick(Keys.ChangeAi, (string key) => Set(Keys.CharacterShow, key == Keys.CharacterId));
        Page.OnClick(Keys.ChangeCharacter, (int row) => ChooseCharacter(row));
        OnPanel(Keys.ChangePlayer, Keys.PlayerShow, open: null);
        OnPanel(Keys.ChangeAi, Keys.AiShow, open: null);
        OnPanel(Keys.ChangeCharacter, Keys.CharacterShow, open: null);
    }

    private void ShowDetail(Json record)
    {
        state[Keys.ElementDetail] = record;
        state[Keys.ElementInfo] = Define.GetRefererData("element", record["id"].Text);
        // The panel shows a row for each setting that the element has, also while its value is empty.
        var rows = Json.Object();
        foreach (var key in Detail.Keys)
            rows[key] = true;
        state[Keys.DetailRows] = rows;
        Set(Keys.DetailShow, true);
    }

    private void CloseDetail()
    {
        if (!state[Keys.DetailShow].Flag)
            return;
        Set(Keys.DetailShow, false);
        Page.Trigger(Request.CancelElement);
    }

    /// <summary>
    /// The player is done with the details, and the view goes back. After a press on the map or on another tool it stays, or it
    /// would slide to and fro with each new piece.
    /// </summary>
    private void FinishDetail()
    {
        CloseDetail();
        Page.Trigger(Request.CloseDetails);
    }

    private void ChangeDetail(string key, string value)
    {
        if (Detail[key].Text == value)
            return;
        if (key == "name" && value.Length > ForeignText.LongestPlaceName)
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
        Page.Trigger(Request.SaveElement, state[Keys.ElementDetail]);
        Page.RefreshUI();
    }

    private void OpenDetail(string key)
    {
        switch (key)
        {
            case Keys.Player:
                OpenOwner();
                break;
            case Keys.Positions:
                ShowPathPick();
                Page.Trigger(Request.SelectPositions);
                break;
            case "position":
                ShowPick(Keys.SelectPositionShow, true);
                Page.Trigger(Request.SelectPosition);
                break;
        }
    }

    private void OpenOwner()
    {
        var isComputer = Detail["identity"].Int != 1;
        Set(isComputer ? Keys.AiShow : Keys.PlayerShow, true);
        var characterId = Detail[Keys.Player][Keys.CharacterId].Int;
        var row = state[Keys.CharacterList].ToList().FindIndex(character => character["cId"].Int == characterId);
        if (isComputer && row >= 0)
            ShowCharacter(row);
    }

    private void ShowCharacter(int row) =>
        state.With(Keys.CharacterInfo, state[Keys.CharacterList][row]).With(Keys.CharacterIndex, row);

    private void ChooseCharacter(int row)
    {
        if (state[Keys.CharacterList][row] is not { Exists: true } character)
            return;
        ShowCharacter(row);
        SaveDetail(Detail[Keys.Player], Keys.CharacterId, character["cId"].Int);
    }

    private void AddPath(string key)
    {
        if (key != Keys.AllPositions)
            return;
        Detail.ListAt(Keys.AllPositions).Add("");
        SaveElement();
    }

    private void RemovePath(int index)
    {
        if (Detail[Keys.AllPositions].RemoveAt(index))
            SaveElement();
    }

    private void PickPath(string key, int index)
    {
        if (key != Keys.AllPositions)
            return;
        selectIndex = index;
        ShowPathPick();
        Page.Trigger(Request.SelectPositions, index);
    }

    private void TakePath(string path)
    {
        if (Detail.Has(Keys.Positions))
            Detail[Keys.Positions] = path;
        if (Detail[Keys.AllPositions] is { IsList: true } paths && selectIndex < paths.Count)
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
        state[Keys.SelectPositionType] = Detail["selectPositionsType"];
        ShowPick(Keys.SelectPositionsShow, true);
    }

    private void EndPathPick()
    {
        ShowPick(Keys.SelectPositionsShow, false);
        Page.Trigger(Request.CancelPositions);
    }

    private void EndPositionPick()
    {
        ShowPick(Keys.SelectPositionShow, false);
        Page.Trigger(Request.CancelPosition);
    }

    /// <summary>The tools and the details are hidden while the player picks a cell or a path.</summary>
    private void ShowPick(string flag, bool isPicking)
    {
        state.With(Keys.HandleShow, !isPicking).With(Keys.DetailShow, !isPicking);
        Set(flag, isPicking);
    }
}
