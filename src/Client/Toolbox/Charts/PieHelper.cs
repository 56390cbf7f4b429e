/*
 * Draws a bound array as pie slices copied from one item. BindList drops values that are not
 * positive, turns the rest into fractions of their sum, and gives each slice its own fraction and
 * the total of those before it. PieItemHelper turns the two into a fill, a rotation and a label
 * position. The entries of cList supply colours by id and show the values as a legend.
 */
namespace Game.Scripts.Helper;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using Kiv;

/// <summary>A pie chart of an array of objects, clockwise from the top.</summary>
public class PieHelper : NodeHelper
{
    /// <summary>The colour of an id, and its label in the legend.</summary>
    [Saved]
    public class PieColorItem
    {
        public string id = "";
        public Colour color;
        public Text? text;
    }

    private readonly CopyPool _slices = new();

    public SceneObject? item;
    public SceneObject? content;
    public List<PieColorItem> cList = [];
    public string valueKey = "";
    public string idKey = "";

    public override BindDataType bindDataType => BindDataType.List;

    /// <summary>Shows made-up values, for a look at the chart.</summary>
    public void Make()
    {
        var random = new SeededRandom(100);
        var ids = Enumerable.Repeat("1", random.Next(1, 5));
        BindList(Json.List(ids.Select(id => Json.Object().With(idKey, id).With(valueKey, random.Next(100)))));
    }

    public override void BindList(Json array)
    {
        var entries = array.Where(entry => entry[valueKey].Float > 0).ToList();
        var sum = entries.Sum(entry => entry[valueKey].Float);
        // Ids that are missing from the new data would otherwise keep their former value.
        foreach (var legend in cList)
            legend.text?.Content = "0";

        _slices.Show(entries.Count, item!, content ?? SceneObject);
        var start = 0f;
        for (var i = 0; i < entries.Count; i++)
        {
            var value = entries[i][valueKey];
            var legend = cList.Find(known => known.id == entries[i][idKey].Text);
            legend?.text?.Content = value.Text;
            // The sum is above zero here, since only positive values were kept. An id without a
            // legend entry gets a black slice.
            _slices[i].Get<PieItemHelper>()!.Init(value.Float / sum, start, legend?.color ?? Colour.Black);
            start += value.Float / sum;
        }
    }
}

public class PieItemHelper : Component
{
    /// <summary>A disc that fills clockwise.</summary>
    public Image? bg;

    /// <summary>Points at the slice's middle.</summary>
    public SceneObject? line;
    public Text? text;

    /// <summary>The label's distance from the centre.</summary>
    public float radio;

    public static float GetAngle(float part) => part * 360;

    public void Init(float part, float start, Colour colour)
    {
        // Values 1 and 3 give the second slice part 0.75 and start 0.25: it is turned by 90
        // degrees, and its middle lies at 225, the lower left.
        var middle = GetAngle(start + part / 2);
        bg?.FillAmount = part;
        bg?.Colour = colour;
        bg?.SceneObject.LocalAngles = new(0, 0, -GetAngle(start));
        line?.LocalAngles = new(0, 0, -middle);
        // Sine for x and cosine for y put 0 degrees at the top and 90 at the right.
        var (sine, cosine) = MathF.SinCos(middle * Vectors.ToRadians);
        text?.SceneObject.LocalPosition = new Vector3(sine, cosine, 0) * radio;
        // The cast cuts decimals off, so three equal slices show 33% each.
        text?.Content = $"{(int)(part * 100)}%";
    }
}
