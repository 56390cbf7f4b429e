namespace Kiv;

using System.Globalization;
using Hexmarch;
using Hexmarch.Engine.Canvases;

/// <summary>Shows a code with one character in each of its labels.</summary>
public class CodeHelper : NodeHelper
{
    public List<TextHelper> textList = [];

    public override BindDataType bindDataType => BindDataType.String;

    public override void BindData(string value)
    {
        for (var i = 0; i < textList.Count; i++)
            textList[i].SetData(i < value.Length ? value[i].ToString() : "");
    }
}

/// <summary>Shows a line of the log.</summary>
public class LogHelper : NodeHelper
{
    public override BindDataType bindDataType => BindDataType.All;

    public override void BindData(Json obj) =>
        SceneObject.Get<Text>()?.Content = $"{obj["date"].Text} {obj["category"].Text} {obj["value"].Text}";
}

/// <summary>A count of news, hidden while there is none.</summary>
public class BadgeHelper : NodeHelper
{
    private const int Most = 99;

    public Text? Text;

    public override BindDataType bindDataType => BindDataType.Int;

    public override void BindData(int value)
    {
        SceneObject.Active = value != 0;
        Text?.Content = value > Most ? "99+" : value.ToString(CultureInfo.InvariantCulture);
    }
}

/// <summary>The scale of a rating.</summary>
public enum StarType
{
    None,
    Three,
    Five,
    Ten,
    Hundred,
}

/// <summary>Lights as many of its children as its rating is worth.</summary>
public class StarHelper : NodeHelper
{
    private int _shown = -1;

    public StarType type;

    /// <summary>How many stars there are at all.</summary>
    public SelectKey starKey = SelectKey.None;

    public override BindDataType bindDataType => BindDataType.Int;

    public override void SetData(Json json)
    {
        EnsureInit();
        if (!starKey.IsEmpty())
        {
            for (var i = 0; i < child.Count; i++)
                child[i].SceneObject.Active = i < Pick(starKey, json).Int;
        }

        base.SetData(json);
    }

    public override void BindData(int value)
    {
        if (_shown == value)
            return;
        _shown = value;
        var pointsPerStar = type switch
        {
            StarType.Hundred => 20f,
            StarType.Ten => 2f,
            _ => 1f,
        };
        var lit = MathF.Ceiling(value / pointsPerStar);
        for (var i = 0; i < child.Count; i++)
            child[i].SetData(i < lit);
    }
}
