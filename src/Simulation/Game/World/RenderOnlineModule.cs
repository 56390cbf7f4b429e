namespace Game;

using System.Globalization;
using Core;
using Core.Defines;
using Game.Basics;
using Game.Defines;
using Hexmarch;

/// <summary>Builds the world of a map that comes as a list of things to place.</summary>
public sealed partial class RenderOnlineModule : WorldBuilder
{
    private static readonly string[] HardRebels = ["outpost", "stronghold", "fortress"];
    private static readonly string[] Ways = ["position", "position1", "position2", "position3"];

    public override string Key => "RenderOnline";

    /// <summary>Buildings, items and areas.</summary>
    public void MapInitConfig(BaseMap map)
    {
        StrengthenRebels(HardFeature(map, "hardRebel"));
        var more = (int)HardFeature(map, "hardMore");
        var share = HardFeature(map, "hardAdd");
        StartMarks();
        foreach (var thing in map.InitConfigList)
        {
            switch (thing.DataType)
            {
                case DefineType.BuildByte:
                    PlaceBuild(thing, more);
                    break;
                case DefineType.ItemByte:
                    PlaceItem(thing);
                    break;
                case DefineType.AreaByte when thing.Template != 0:
                    PlaceArea(thing, share);
                    break;
            }
        }
    }

    /// <summary>A building row of its own, so that changing it leaves the shared one alone.</summary>
    public static BuildDefine CloneBuild(BuildDefine src)
    {
        var copy = new BuildDefine { Module = src.Module, AttrProvider = src.AttrProvider };
        copy.FromData(src.originData);
        return copy;
    }

    private static float HardFeature(BaseMap map, string key) =>
        map.AiMode == AiMode.Hard
        && float.TryParse(map.GetFeature(key), NumberStyles.Float, CultureInfo.InvariantCulture, out var value)
            ? value
            : 0;

    /// <summary>On hard maps the rebels' camps send more troops.</summary>
    private void StrengthenRebels(float factor)
    {
        if (factor <= 0)
            return;
        foreach (var key in HardRebels)
        {
            if (_gameDefineModule.GetBuild(key) is not { Levels.Length: > 1 } row)
                continue;
            var copy = CloneBuild(row);
            var attrs = copy.Levels[1].Effect.Attrs;
            attrs["dispatchValue"] = (int)(attrs["dispatchValue"] * factor);
            _gameDefineModule.AddCustomBuild(copy);
        }
    }

    private void PlaceBuild(MapInitConfig thing, int more)
    {
        if (RowsOf(thing) is not var (template, row))
        {
            LeaveOut("building template", thing.Template);
            return;
        }
        var build = _gameLogicModule.MakeBuild().Set(thing.Position);
        build.ActionType = thing.Type;
        TakeRowName(build, row);
        TakeRow(build, row);
        build.Range = row.Range;
        build.MapProp.Identity = thing.Identity;
        build.MapProp.Group = thing.Group;
        if (template.Effect.Attrs["notControl"] == 1)
            build.FixParentKey = row.ParentKey;
        build.BattleProp.Health = template.Health;
        build.AbilityProp.Level = template.Level;
        build.Template = template;

        var owner = _gameLogicModule.GetPlayer(thing.Identity);
        _gameLogicModule.TryApplyAiInfinite(build, owner);
        if (owner is not null)
        {
            GiveTo(build, owner);
            if (owner.GetIdentity() is >= 2 and <= 9)
                build.BattleProp.Health += more;
        }
        var isTeam = thing.Identity is >= 11 and <= 19;
        if (
            template.CharacterId >= 1
            && (isTeam || build.Account is null || build.GetIdentity() is (int)Identity.Rebel or (int)Identity.Npc)
        )
        {
            build.characterId = template.CharacterId;
            build.characterLevel = template.CharacterLevel;
        }

        if (owner is not null && row.ParentKey == BuildFamily.Base && thing.Identity is >= 1 and <= 9)
            MakeBase(owner, build);
        if (owner is not null && row.ParentKey == BuildFamily.TeamBase && isTeam)
            owner.baseBuild = build;
        if (thing.Type == MapAction.SendAlongWay)
            build.allPositions.AddRange(Ways.Where(thing.Params.ContainsKey).Select(key => Cells(thing, key)));

        build.BattleProp.ShieldHealth = build.AbilityProp.Attr.ShieldHealth;
        if (row.ParentKey == BuildFamily.Gate)
            build.LastRecoveryTime = 1;
        if (row.ParentKey == BuildFamily.Machine)
            build.LastBuildTime = 1;
        _gameLogicModule.CreateBuild(build);
    }

    private void PlaceItem(MapInitConfig thing)
    {
        if (
            _gameDefineModule.GetItemTemplate(thing.Template) is not { } template
            || _gameDefineModule.GetItem(template.ItemId) is not { } row
        )
        {
            LeaveOut("item template", thing.Template);
            return;
        }
        var item = _gameLogicModule.MakeItem().Set(thing.Position);
        item.Range = row.Range;
        item.MapProp.Key = row.Key;
        item.BattleProp.Health = template.Health;
        _gameLogicModule.CreateItem(item);
    }

    private void PlaceArea(MapInitConfig thing, float share)
    {
        if (
            _gameDefineModule.GetAreaTemplate(thing.Template) is not { } template
            || _gameDefineModule.GetArea(template.AreaId) is not { } row
        )
        {
            LeaveOut("area template", thing.Template);
            return;
        }
        var area = _gameLogicModule.MakeArea();
        area.FormatAreaTemplate(template);
        area.MapProp = new(thing.Position) { Key = row.Key, Identity = thing.Identity };
        area.ActionType = thing.Type;
        if (thing.Identity >= 1)
            area.Account = _gameLogicModule.GetPlayer(thing.Identity)?.account;

        var way = Cells(thing, "position");
        // A patrol closes its round.
        if (IsPatrol(area))
            SetOnRound(area, way is [var first, ..] ? [.. way, first] : [], out _);
        if (area.ActionType == MapAction.SendAlongWay)
        {
            area.MoveProp = new() { Plan = way };
            area.DelayTime = TableValue.Int(thing.Params.GetValueOrDefault("time")) * 1000L;
            area.DefaultValue = More(Setting("defaultValue"), share);
            area.AddValue = More(Setting("addValue"), share);
            area.MaxNumber = Setting("maxNumber");
        }
        _gameLogicModule.CreateArea(area);

        int Setting(string key) => template.Data?.Get(_gameDefineModule.GetRelationGroupId("area", key)) ?? 0;
        static int More(int troops, float share) => troops + (int)(share * troops);
    }

    private (DefineBuildTemplate Template, BuildDefine Row)? RowsOf(MapInitConfig thing) =>
        _gameDefineModule.GetBuildTemplate(thing.Template) is { } template
        && _gameDefineModule.GetBuild(template.BuildId) is { } row
            ? (template, row)
            : null;

    private static Vector2Int[] Cells(MapInitConfig thing, string key) =>
        SerializeByte.String2Vector(TableValue.TextList(thing.Params.GetValueOrDefault(key)));
}
