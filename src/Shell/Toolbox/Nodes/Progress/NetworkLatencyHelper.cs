namespace Kiv;

using System.Globalization;
using Hexmarch;
using Hexmarch.Engine.Canvases;

/// <summary>Shows a latency in milliseconds as a number and as signal bars, which are the node's children.</summary>
public class NetworkLatencyHelper : NodeHelper
{
    private float? _shown;

    public int bars = 5;

    /// <summary>The latencies up to which all bars show, one less, and so on.</summary>
    public List<float> thresholds = [100, 200, 500];
    public Colour goodColor = new(0.298f, 0.686f, 0.314f);
    public Colour fairColor = new(1, 0.757f, 0.027f);
    public Colour poorColor = new(0.957f, 0.263f, 0.212f);

    /// <summary>For a negative latency: there is no measurement.</summary>
    public Colour unavailableColor = new(0.5f, 0.5f, 0.5f);
    public TextHelper? text;

    public override BindDataType bindDataType => BindDataType.Float;

    public override void BindData(float value)
    {
        if (_shown == value)
            return;
        _shown = value;
        var level = GetSignalLevel(value);
        var colour = value < 0 ? unavailableColor : GetSignalColor(level);
        text?.SetColor(colour);
        text?.SetText(value < 0 ? "--" : value.ToString(CultureInfo.InvariantCulture));
        for (var i = 0; i < child.Count; i++)
        {
            if (child[i].SceneObject.Get<Image>() is not { } bar)
                continue;
            bar.SceneObject.Active = i < level || value < 0;
            bar.Colour = colour;
        }
    }

    public int GetSignalLevel(float latency)
    {
        if (latency < 0)
            return 0;
        var step = thresholds.FindIndex(limit => latency <= limit);
        return step < 0 ? 1 : bars - step;
    }

    public Colour GetSignalColor(int level)
    {
        if (level >= bars - 1)
            return goodColor;
        return level >= bars / 2 ? fairColor : poorColor;
    }
}
