namespace project.game.define;

using Hexmarch;
using Kiv;

/// <summary>
/// The player's copy of a hero, with what the menus show of it. The trick rows are shared by all heroes, so their
/// marks hold only for the hero that was refreshed last.
/// </summary>
public static class UserHeroInfo
{
    public const string UI_KEY = "UserHeroInfo";
    public const string UI_LABEL = "玩家英雄详情";

    private const string Kind = "hero";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.String("id", "Id");
    public static readonly Field Data = fields.Map("data", "数据", Field.Int);
    public static readonly Field ActiveId = fields.Int("activeId", "技能");
    public static readonly Field PassiveId = fields.Int("passiveId", "被动");
    public static readonly Field Attr1Id = fields.Int("attr1Id", "属性1");
    public static readonly Field Attr2Id = fields.Int("attr2Id", "属性2");
    public static readonly Field StrengthenId = fields.Int("strengthenId", "强化");
    public static readonly Field UnLockIds = fields.List("unLockIds", "解锁id列表", Field.Int);
    public static readonly Field Skin = fields.Int("skin", "皮肤");
    public static readonly Field Buy = fields.Boolean("buy", "购买");
    public static readonly Field Info = fields
        .Struct("info", "英雄信息", HeroData.fields)
        .Row(HeroData.type, Id)
        .Refreshed();
    public static readonly Field Level = fields
        .Int("level", "level")
        .Computed(record => Upgrades.LevelOf(record, Kind));
    public static readonly Field LevelIndex = fields
        .Int("levelIndex", "levelIndex")
        .Computed(record => record[Level].Int - 1);
    public static readonly Field Max = fields.Boolean("max", "Max").Computed(Upgrades.IsMax);
    public static readonly Field LevelText = fields.String("levelText", "level文字").Computed(Upgrades.LevelText);
    public static readonly Field UpdateConsume = fields
        .List("updateConsume", "升级消耗", DataRelationReachInfo.fields)
        .Computed(Upgrades.Costs);
    public static readonly Field UpdateConsumeValue = fields
        .Struct("updateConsumeValue", "升级消耗值", DataRelationReachInfo.fields)
        .Computed(record => DataRelationReachInfo.FirstOf(record[UpdateConsume]));
    public static readonly Field AllowUpdate = fields.Boolean("allowUpdate", "允许升级").Computed(Upgrades.IsAllowed);
    public static readonly Field Type = fields.String("type", "Type").Ignore();
    public static readonly Field Index = fields.Int("index", "Index").Ignore();
    public static readonly Field Attr = fields
        .Map("attr", "属性")
        .Computed(record => record[Info][HeroInfo.UnitInfo][UnitInfo.Levels][record[Level].Int][UnitLevelInfo.Attr]);
    public static readonly Field SkinInfo = fields
        .Struct("skinInfo", "皮肤信息", StrengthenData.fields)
        .Row(StrengthenData.type, Skin);
    public static readonly Field SkinKey = fields.String("skinKey", "皮肤Key").Computed(Upgrades.SkinKey);
    public static readonly Field SkinAttr = fields.Map("skinAttr", "皮肤属性").Computed(Upgrades.SkinAttributes);
    public static readonly Field Active = fields
        .Struct("active", "技能信息", TrickData.fields)
        .Row(TrickData.type, ActiveId);
    public static readonly Field Passive = fields
        .Struct("passive", "被动信息", TrickData.fields)
        .Row(TrickData.type, PassiveId);
    public static readonly Field Attr1 = fields
        .Struct("attr1", "属性1信息", TrickData.fields)
        .Row(TrickData.type, Attr1Id);
    public static readonly Field Attr2 = fields
        .Struct("attr2", "属性2信息", TrickData.fields)
        .Row(TrickData.type, Attr2Id);
    public static readonly Field Strengthen = fields
        .Struct("strengthen", "强化信息", TrickData.fields)
        .Row(TrickData.type, StrengthenId);

    /// <summary>The key of the slot that is chosen on the hero page.</summary>
    public static readonly Field SelectKey = fields.Boolean("selectKey", "选择key").Ignore();

    /// <summary>The index of the chosen trick among that slot's candidates.</summary>
    public static readonly Field SelectIndex = fields.Boolean("selectIndex", "选择索引").Ignore();
    public static readonly Field SelectItem = fields.Struct("selectItem", "选择项目", TrickInfo.fields).Ignore();
    public static readonly Field Free = fields.Boolean("free", "免费").Ignore();
    public static readonly Field Allow = fields.Boolean("allow", "允许").Ignore();

    /// <summary>The attribute values of a list of <see cref="EffectItem"/>.</summary>
    public static Json GetAttr(Json arr) => EffectItem.AttributesOf(arr);

    /// <summary>Sets a counter such as "level". The computed fields follow with the next refresh.</summary>
    public static Json SetData(Json obj, string key, int value) => Upgrades.SetCounter(obj, Kind, key, value);

    /// <summary>The index of the trick in a slot among the slot's candidates; 0 for an empty slot.</summary>
    public static int GetItemIndex(Json obj, string key)
    {
        var id = obj[key][TrickInfo.Id].Text;
        var candidates = obj[Info][key].ToList();
        return obj[key].Exists ? Math.Max(0, candidates.FindIndex(trick => trick[TrickInfo.Id].Text == id)) : 0;
    }

    /// <summary>Marks the candidates that the player has unlocked for this hero.</summary>
    public static Json Refresh(Json obj)
    {
        var unlocked = obj[UnLockIds].Select(id => id.Text).ToHashSet();
        var hero = obj[Info];
        Json[] candidates = [.. hero[Active], .. hero[Passive], .. hero[Attr1], .. hero[Attr2], hero[Strengthen]];
        foreach (var trick in candidates.Where(trick => trick.IsObject))
            trick[TrickInfo.Purchase] = unlocked.Contains(trick[TrickInfo.Id].Text);

        return obj;
    }

    /// <summary>Derives the hero page's selection from <see cref="SelectKey"/> and <see cref="SelectIndex"/>.</summary>
    public static void RefreshItem(Json obj)
    {
        var slot = obj[SelectKey].Text;
        var candidates = obj[Info][slot];
        if (slot == Strengthen.key)
        {
            // This slot has a single candidate instead of a list.
            obj[SelectItem] = candidates;
            MarkSelected(candidates, true);
            obj[Free] = false;
        }
        else
        {
            var selected = obj[SelectIndex].Int;
            obj[SelectItem] = Define.Refresh(TrickInfo.fields, candidates[selected]);
            foreach (var (index, trick) in candidates.Index())
                MarkSelected(trick, index == selected);

            // The first trick of each slot costs nothing.
            obj[Free] = !candidates.Any(trick => trick[TrickInfo.Purchase].Flag);
        }

        obj[Allow] = obj[Buy].Flag && obj[Level].Int >= UnlockLevel(slot);
    }

    /// <summary>Whether the player can take the slot's first trick now, which costs nothing.</summary>
    public static bool OffersFreeTrick(Json obj, string slot)
    {
        var unlocked = obj[UnLockIds].Select(id => id.Text).ToHashSet();
        return obj[Buy].Flag
            && slot != Strengthen.key
            && obj[Level].Int >= UnlockLevel(slot)
            && !obj[Info][slot].Any(trick => unlocked.Contains(trick[TrickInfo.Id].Text));
    }

    /// <summary>The level from which a hero can use the slot.</summary>
    public static int UnlockLevel(string slot) =>
        slot switch
        {
            "attr1" => 4,
            "passive" => 7,
            "attr2" => 10,
            "strengthen" => 11,
            _ => 0,
        };

    private static void MarkSelected(Json trick, bool selected)
    {
        if (trick.IsObject)
            trick[TrickInfo.Select] = selected;
    }
}
