namespace Game.Defines;

using Hexmarch;
using Kiv;

/// <summary>Reads a map's cards, items, features and start objects from its table row or its file's data.</summary>
public abstract partial class BaseMap
{
    /// <summary>The first column of each entry.</summary>
    public void SetCard(object?[]? data) => CardList = TableValue.List(data, FirstColumn);

    public void SetItem(object?[]? data)
    {
        ItemList = TableValue.List(data, FirstColumn);
        UseList = OfType("use");
        InstallList = OfType("install");

        int[] OfType(string type) => [.. ItemList.Where(id => GetDefine<Tool>(id)?.Type == type)];
    }

    public void SetFeature(object?[]? data)
    {
        FeatureList = TableValue.List(data, Feature.Read);
        foreach (var feature in FeatureList)
        {
            switch (feature.key)
            {
                case "Ai":
                    Ai = TableValue.Int(feature.value);
                    break;
                case "Target":
                    Target = feature.value;
                    break;
                case "Boss":
                    Boss = TableValue.Int(feature.value);
                    break;
            }
        }
    }

    public void SetInitConfig(object?[]? data) =>
        InitConfigList = TableValue.List(data, entry => new MapInitConfig(entry));

    /// <summary>The talents that anybody may choose: those that the record lists, or else all visible ones.</summary>
    public void SetCard(Json obj) =>
        CardList = MapConfig is { CardDisabled: true } ? [] : Chosen(obj["cardList"], ShownCards());

    /// <summary>
    /// What anybody may buy: what the record lists, or else all visible items. A closed shop sells none, whatever is listed.
    /// Shops, hands of cards, computer players and the check of commands ask these lists.
    /// </summary>
    public void SetItem(Json obj)
    {
        var rules = MapConfig ?? new();
        // Whatever is sold costs gold, and a hand of cards that nobody may play is none.
        var hasItems = !rules.ItemDisabled && !rules.GoldDisabled;
        rules.ItemCardMode &= hasItems;
        UseList = hasItems && (OpenItem || rules.ItemCardMode) ? Chosen(obj["useList"], ShownTools("use")) : [];
        InstallList =
            rules.BadgeDisabled || rules.GoldDisabled ? [] : Chosen(obj["installList"], ShownTools("install"));
        ItemList = [.. UseList, .. InstallList];
        OpenUse = UseList.Length > 0;
        OpenInstall = InstallList.Length > 0;
    }

    /// <summary>
    /// Applies the map file's data to a table map. The row is shared by all matches on the map, so the rules of an
    /// earlier match must be overwritten.
    /// </summary>
    public virtual void SetData(Json data)
    {
        Data = data;
        PlayerList = SeatsOf(data);
        MapConfig = MapConfig.Parse(data["mapConfig"]);
        SetCard(data);
        SetItem(data);
    }

    /// <summary>
    /// Reads the fields common to player-made maps. Seats and view switches come from <see cref="Data"/>.
    /// </summary>
    /// <param name="info">The map's listing: its id, name and game type.</param>
    /// <param name="rules">The data of the map's file.</param>
    private protected void ReadPlayersMap(byte type, Json info, Json rules)
    {
        Type = type;
        Official = true;
        Id = info["id"].Int;
        Name = info["name"].Text;
        Category = info["classes"].Text;
        StatusShow = Data["statusShow"].Flag;
        ViewShow = Data["viewShow"].Flag;
        Infinite = Data["infinite"].Flag;
        PlayerList = SeatsOf(Data);
        OpenItem = rules["openItem"].Flag;
        // A stage has no rules of its own: its editor does not show them. What a room has set takes precedence.
        if (Category != "stage")
            MapConfig ??= MapConfig.Parse(rules["mapConfig"]);
        SetCard(rules);
        SetItem(rules);
        // A "defend" map ends by score, all others by time. A "fight" map also has a target to capture.
        EndType = info["type"].Text == "defend" ? "score" : "time";
        if (info["type"].Text == "fight")
            Target = rules["target"].Text;
    }

    private protected static Json ObjectOf(Json value) => value.IsObject ? value : Json.Object();

    private protected static Json SeatsOf(Json data)
    {
        MapArchive.CheckRules(data);
        return data["playerList"] is { IsList: true } seats ? seats : Json.List();
    }

    private int[] ShownCards() => [.. GetAllDefines<Card>().Where(card => card.Show).Select(card => card.Id)];

    private int[] ShownTools(string type) =>
        [.. GetAllDefines<Tool>().Where(tool => tool.Show && tool.Type == type).Select(tool => tool.Id)];

    private static int FirstColumn(object? entry) => TableRow.From(entry).Int(0);

    /// <summary>The author's list, which may be empty. Without one, or if it is damaged, all are allowed.</summary>
    private static int[] Chosen(Json list, int[] all)
    {
        if (!list.IsText)
            return all;
        if (ParseIds(list.Text) is { } ids)
            return ids;
        LogTools.Error("A list of the map is damaged: {0}", [list.Text]);
        return all;
    }

    /// <summary>Parses comma-separated integers; null if one is not a number.</summary>
    private static int[]? ParseIds(string text)
    {
        if (text.Length == 0)
            return [];
        var pieces = text.Split(',');
        var ids = new int[pieces.Length];
        for (var i = 0; i < ids.Length; i++)
        {
            if (!int.TryParse(pieces[i], out ids[i]))
                return null;
        }

        return ids;
    }
}
