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

    /// <summary>The cards that the record lists, or else all visible cards.</summary>
    public void SetCard(Json obj)
    {
        CardList = ShownCards();
        if (!obj["cardList"].Exists)
            return;
        if (ParseIds(obj["cardList"].Text) is { } ids)
            CardList = ids;
        else
            LogTools.Error("The map's card list is damaged: {0}", [obj["cardList"].Text]);
    }

    /// <summary>
    /// Without a list in the record, all visible items are allowed; consumables only if the map enables items.
    /// </summary>
    public void SetItem(Json obj)
    {
        if (obj["useList"].Text is { Length: > 0 } use)
            UseList = ParseIds(use) ?? ShownTools("use");
        else
            UseList = OpenItem || MapConfig is { ItemCardMode: true } ? ShownTools("use") : [];

        InstallList = ShownTools("install");
        if (obj["installList"] is { Exists: true } install)
        {
            if (install.Text.Length == 0)
                InstallList = [];
            else if (ParseIds(install.Text) is { } ids)
                InstallList = ids;
            else
                LogTools.Error("The map's list of items to build in is damaged: {0}", [install.Text]);
        }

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

    /// <summary>Parses comma-separated integers; null if one is not a number.</summary>
    private static int[]? ParseIds(string text)
    {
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
