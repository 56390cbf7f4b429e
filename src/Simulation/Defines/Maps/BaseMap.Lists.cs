namespace Game.Defines;

using Hexmarch;
using Kiv;

/// <summary>What a map allows and holds, from its table row or from the record of its file.</summary>
public abstract partial class BaseMap
{
    /// <summary>The first column of each entry.</summary>
    public void SetCard(object?[]? data) => CardList = TableValue.List(data, Id0);

    public void SetItem(object?[]? data)
    {
        ItemList = TableValue.List(data, Id0);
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

    /// <summary>The cards that the record names, else every card that is shown.</summary>
    public void SetCard(Json obj)
    {
        CardList = ShownCards();
        if (!obj["cardList"].Exists)
            return;
        if (Ids(obj["cardList"].Text) is { } ids)
            CardList = ids;
        else
            LogTools.Error("The map's card list is damaged: {0}", [obj["cardList"].Text]);
    }

    /// <summary>
    /// Without a list of its own a map allows every shown item, those to use only where items are open.
    /// </summary>
    public void SetItem(Json obj)
    {
        if (obj["useList"].Text is { Length: > 0 } use)
            UseList = Ids(use) ?? ShownTools("use");
        else
            UseList = OpenItem || MapConfig is { ItemCardMode: true } ? ShownTools("use") : [];

        InstallList = ShownTools("install");
        if (obj["installList"] is { Exists: true } install)
        {
            if (install.Text.Length == 0)
                InstallList = [];
            else if (Ids(install.Text) is { } ids)
                InstallList = ids;
            else
                LogTools.Error("The map's list of items to build in is damaged: {0}", [install.Text]);
        }

        ItemList = [.. UseList, .. InstallList];
        OpenUse = UseList.Length > 0;
        OpenInstall = InstallList.Length > 0;
    }

    /// <summary>
    /// Takes over what the map's file says about a map of the tables. The row is shared by all matches on the map, so
    /// rules of an earlier one must not stay.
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
    /// What the maps have in common that players have made. Seats and view follow <see cref="Data"/>.
    /// </summary>
    /// <param name="info">how the map is known: its id, its name and what kind of game it is</param>
    /// <param name="rules">what its file says</param>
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
        // A map to defend is won by score, one to fight for by taking its target, every other one by time.
        EndType = info["type"].Text == "defend" ? "score" : "time";
        if (info["type"].Text == "fight")
            Target = rules["target"].Text;
    }

    private protected static Json ObjectOf(Json value) => value.IsObject ? value : Json.Object();

    private protected static Json SeatsOf(Json data) =>
        data["playerList"] is { IsList: true } seats ? seats : Json.List();

    private int[] ShownCards() => [.. GetAllDefines<Card>().Where(card => card.Show).Select(card => card.Id)];

    private int[] ShownTools(string type) =>
        [.. GetAllDefines<Tool>().Where(tool => tool.Show && tool.Type == type).Select(tool => tool.Id)];

    private static int Id0(object? entry) => TableRow.From(entry).Int(0);

    /// <summary>Numbers with commas between them; none when one of them is no number.</summary>
    private static int[]? Ids(string text)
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
