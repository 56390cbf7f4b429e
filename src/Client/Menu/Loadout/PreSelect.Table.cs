namespace project.game.view;

using System.Text.RegularExpressions;
using Game.Managers;
using Hexmarch;
using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;
using project.game.define;

// The table: a head with the buildings, and a row for each plan.
public sealed partial class PreSelect
{
    private const string CharacterColumn = "preselect-cell preselect-col-cell preselect-col-character";
    private const string BuildingColumn = "preselect-cell preselect-col-cell";
    private const string ActionColumn = "preselect-cell preselect-col-action";

    /// <summary>Matches a default name, which is shown by the plan's slot and in the current language.</summary>
    [GeneratedRegex(@"^(方案\d+)?$")]
    private static partial Regex GivenName { get; }

    private static void BuildHead(Element head)
    {
        head.Append($"{CharacterColumn} preselect-cell--head");
        foreach (var key in BuildKeys)
        {
            var cell = head.Append($"{BuildingColumn} preselect-cell--head");
            cell.Append(new IconView(), "preselect-head-icon").Load("Portrait", key);
            cell.Append(
                new GameLabel(Define.GetRefererData(BuildKeyData.type, key)["name"].Text),
                "preselect-head-name"
            );
        }
        head.Append($"{ActionColumn} preselect-cell--head");
    }

    private void BuildRows()
    {
        _tableBody.Clear();
        BuildGroup(Profile.GetCurrentPreset(), Current);
        var plans = Profile.GetSavedPresets();
        for (var slot = 0; slot < GameSingleManager.PreSelectSavedMax; slot++)
        {
            if (slot < plans.Count)
                BuildGroup(plans[slot], slot);
            else
                BuildEmptyGroup();
        }
    }

    private void BuildEmptyGroup()
    {
        var group = _tableBody.Append("preselect-row-group preselect-row-group--empty");
        group.Append(new GameLabel("空方案"), "preselect-row-title-name");
        group.Append(new GameLabel("LOADOUT_EMPTY"), "preselect-hint");
    }

    private void BuildGroup(Json preset, int slot)
    {
        var group = _tableBody.Append("preselect-row-group");
        group.SetClass("preselect-row-group--current", slot == Current);
        BuildCharacterCell(group, preset, slot);
        foreach (var key in BuildKeys)
            BuildStrengthenCell(group, preset, key, slot);

        var actions = group.Append(ActionColumn);
        if (slot == Current)
        {
            actions
                .Append(new ActionButton("LOADOUT_SAVE"), "preselect-action-btn btn-confirm")
                .OnClick(SoundType.Click, SavePlan);
            return;
        }
        actions
            .Append(new ActionButton("COLLECTION_USE"), "preselect-action-btn")
            .OnClick(SoundType.Click, () => UsePlan(slot));
        var delete = actions.Append("preselect-row-title-del-btn");
        delete.Append("preselect-row-title-del-icon");
        delete.Append(new GameLabel("删除"), "preselect-row-title-del-text");
        delete.OnClick(SoundType.Click, () => DeletePlan(slot));
    }

    private void BuildCharacterCell(Element group, Json preset, int slot)
    {
        var id = preset["characterId"].Int;
        var character = Define.GetRefererData(CharacterData.type).ElementAtOrDefault(id) ?? Json.Missing;
        var cell = group.Append($"{CharacterColumn} preselect-cell--editable");
        cell.Append("preselect-char-frame")
            .Append(new IconView(), "preselect-char-icon")
            .Load("Portrait", character["key"].Text);
        var texts = cell.Append("preselect-row-title-name-cell");
        texts.Append(PlanName(preset, slot), "preselect-row-title-name");
        texts.Append(new GameLabel(character["name"].Text), "preselect-char-name");
        cell.OnClick(() => OpenCharacterPicker(id, slot));
    }

    private static GameLabel PlanName(Json preset, int slot)
    {
        if (slot == Current)
            return new GameLabel("当前出战");
        var name = preset["name"].Exists ? preset["name"].Text : "";
        return GivenName.IsMatch(name) ? new GameLabel($"方案{slot + 1}") : GameLabel.Plain(name);
    }

    private void BuildStrengthenCell(Element group, Json preset, string buildKey, int slot)
    {
        var row = ResolveStrengthenInfo(preset, buildKey);
        var cell = group.Append($"{BuildingColumn} preselect-cell--editable");
        var sign = cell.Append($"preselect-strengthen-cell preselect-strengthen-cell--lv{row["level"].Int}");
        sign.Append(new IconView(), "preselect-strengthen-cell-icon").Load("Strengthen", row["icon"].Text);
        cell.Append(new GameLabel(row.Exists ? row["name"].Text : "-"), "preselect-row-title-strengthen-name");
        cell.OnClick(() => OpenStrengthenPicker(buildKey, row["id"].Int, slot));
    }

    /// <summary>The plan's choice; the building's default if the plan has none, or one that the game no longer has.</summary>
    private Json ResolveStrengthenInfo(Json preset, string buildKey)
    {
        var chosen = StrengthenRow(preset["strengthens"][buildKey].Int);
        return chosen.Exists ? chosen : StrengthenRow(_defaultBuilds.GetValueOrDefault(buildKey));
    }
}
