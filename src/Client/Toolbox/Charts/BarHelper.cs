namespace Game.Scripts.Helper;

using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using Kiv;

/// <summary>A bar chart of an array of objects, the largest value first.</summary>
public class BarHelper : NodeHelper
{
    /// <summary>The axis has so many labelled steps, of which a bar's full height is one less.</summary>
    private const int Steps = 5;
    private const int StepUnit = 100;

    private readonly CopyPool _bars = new();

    public SceneObject? item;
    public SceneObject? content;

    /// <summary>The labels of the axis, from zero up.</summary>
    public List<Text> totalList = [];
    public string valueKey = "";
    public string nameKey = "";

    public override BindDataType bindDataType => BindDataType.List;

    /// <summary>Shows made-up values, for a look at the chart.</summary>
    public void Make()
    {
        var random = new SeededRandom(100);
        var names = Enumerable.Range(0, random.Next(1, 5));
        BindList(Json.List(names.Select(i => Json.Object().With(valueKey, random.Next(10_000)).With(nameKey, $"{i}"))));
    }

    public override void BindList(Json array)
    {
        var entries = array.OrderByDescending(entry => entry[valueKey].Int).ToList();
        var largest = entries.Count == 0 ? 0 : Math.Max(0, entries[0][valueKey].Int);
        var step = (int)Math.Ceiling(largest / (double)(StepUnit * Steps)) * StepUnit;
        for (var i = 1; i <= Steps && i < totalList.Count; i++)
            totalList[i].Content = $"{step * i}";

        _bars.Show(entries.Count, item!, content ?? SceneObject);
        for (var i = 0; i < entries.Count; i++)
        {
            var value = entries[i][valueKey];
            var fill = step == 0 ? 0 : value.Float / ((Steps - 1) * step);
            _bars[i].Get<BarItemHelper>()!.Init(fill, value.Int, entries[i][nameKey].Text, entries.Count);
        }
    }
}

public class BarItemHelper : Component
{
    public Image? bg;
    public Text? value;
    public Text? text;

    /// <summary>The size of the whole chart.</summary>
    public int height;
    public int width;

    /// <param name="count">the bars that share the chart's width</param>
    public void Init(float fill, int number, string name, int count)
    {
        bg?.FillAmount = fill;
        bg?.Rect.Width = count == 0 ? 0 : width / count;
        value?.Content = $"{number}";
        value?.SceneObject.LocalPosition = new(0, height * fill - height / 2, 0);
        text?.Content = name;
    }
}
