/*
 * Loads scene objects from XML templates and checks references, cloning, includes and error
 * messages. Add puts a text into Resources as a bundle, Templates.Find parses it on request, and
 * Clone makes independent copies of the result. The components at the end are the types the
 * templates name; their fields cover the kinds of values a template can set. Bundles stay in
 * Resources until Dispose clears them, so a test sees just its own templates.
 */
namespace Hexmarch.Tests;

using System.Globalization;
using System.Numerics;
using System.Text;
using Hexmarch.Engine;

public class TemplateTests : StageTest
{
    public override void Dispose()
    {
        base.Dispose();
        Resources.Clear();
    }

    [Fact]
    public void ABigTreeLoadsAndItsCloneIsAWorldOfItsOwn()
    {
        // 200 objects in 20 branches; every beacon knows the next one, the last the first.
        var file = new StringBuilder(
            "<Object Name=\"town\" Angles=\"0 -60 0\"><Switch Id=\"switch\" pressed=\"#b0.Blink, #b1.Blink\"/>"
        );
        // The loop makes 199 beacons. A branch opens at 0, 10 and so on up to 190, and closes
        // after ten beacons or at the end: the last one holds the nine from 190 to 198.
        for (var i = 0; i < 199; i++)
        {
            if (i % 10 == 0)
                file.Append("<Object Name=\"branch\" Position=\"1 2 3\" Scale=\"2\">");
            // The remainder closes the ring, as beacon 198 names b0 as its next. Beacon 7 is the
            // one inactive object, which lets the test see that FindAll returns inactive ones too.
            file.Append(
                CultureInfo.InvariantCulture,
                $"""
                <Object Name="b{i}" Id="b{i}" Layer="5" Active="{i != 7}">
                  <Beacon period="{i}.5" colour="#ff0000" mode="Slow" next="#b{(i + 1)
                    % 199}" home="#b0" strength="0 0, 1 2">
                    <parts><Item weight="3" at="1 2" lamp="#b{i}" /><HeavyPart weight="4" extra="9" /></parts>
                    <steps>1, 2, 3</steps>
                  </Beacon>
                </Object>
                """
            );
            if (i % 10 == 9 || i == 198)
                file.Append("</Object>");
        }
        Add("Town", file.Append("</Object>").ToString());

        var template = Templates.Find("town")!;
        // Names are found whatever their case, and both spellings lead to one and the same
        // template object.
        Assert.Same(template, Templates.Find("Town"));
        var first = template.Clone();
        // The change is made before the second cloning, so the 100 expected below shows that a
        // clone copies the present state of its source and not the template's.
        first.Find<Beacon>()!.period = 100;
        var clone = first.Clone();

        // The template says -60, and angles read back between 0 and 360, hence 300.
        Assert.Equal(("town", 300f), (clone.Name, clone.Angles.Y));
        var beacons = clone.FindAll<Beacon>();
        Assert.Equal(199, beacons.Count);
        Assert.Equal([100, 1.5f, 2.5f], beacons.Take(3).Select(beacon => beacon.period));
        for (var i = 0; i < beacons.Count; i++)
        {
            var beacon = beacons[i];
            // The beacons come in the order of the file, so the neighbour in the list must be the
            // neighbour in the ring. A reference left pointing into the source of the clone would
            // fail here.
            Assert.Same(beacons[(i + 1) % 199], beacon.next);
            Assert.Same(beacons[0].SceneObject, beacon.home);
            Assert.Same(beacon.SceneObject, beacon.parts[0].lamp);
        }
        var seventh = beacons[7];
        // The scale of 2 comes from the branch around the beacon, which sets none itself.
        Assert.Equal(
            (false, 5, "b7", new Vector3(2, 2, 2)),
            (seventh.SceneObject.Active, seventh.SceneObject.Layer, seventh.SceneObject.Name, seventh.SceneObject.Scale)
        );
        // The curve runs from 0 at 0 to 2 at 1, so halfway it gives 1.
        Assert.Equal(
            (new Colour(1, 0, 0), Beacon.Mode.Slow, 1f),
            (seventh.colour, seventh.mode, seventh.strength.At(0.5f))
        );
        Assert.Equal((new Vector2Int(1, 2), 9), (seventh.parts[0].at, ((HeavyPart)seventh.parts[1]).extra));

        // Lists and records are the clone's own, handlers start fresh, wires lead to the clone's own parts.
        seventh.steps[0] = 50;
        seventh.parts[0].weight = 50;
        Assert.Equal((1, 3), (first.FindAll<Beacon>()[7].steps[0], first.FindAll<Beacon>()[7].parts[0].weight));
        // The template wires the signal to b0 and b1, so the third beacon stays at 0. The first
        // clone must not blink, as it has wires of its own.
        clone.Get<Switch>()!.pressed.Raise();
        Assert.Equal([1, 1, 0], beacons.Take(3).Select(beacon => beacon.Blinks));
        Assert.Equal(0, first.FindAll<Beacon>()[0].Blinks);
    }

    [Theory]
    [InlineData("<Object>\n<Becon/></Object>", 2, "there is no Component \"Becon\", did you mean \"Beacon\"?")]
    [InlineData("<Object>\n<Beacon perod='1'/></Object>", 2, "Beacon has no saved \"perod\", did you mean \"period\"?")]
    [InlineData("<Object>\n<Beacon\nperiod='fast'/></Object>", 3, "\"fast\" is no number")]
    [InlineData("<Object>\n<Beacon mode='Slo'/></Object>", 2, "\"Slo\" is no Mode, did you mean \"Slow\"?")]
    [InlineData(
        "<Object>\n<Object Id='lamp'/>\n<Beacon next='#lamb'/></Object>",
        3,
        "nothing here has the Id \"lamb\", did you mean \"lamp\"?"
    )]
    [InlineData("<Object>\n<Object Id='lamp'/>\n<Beacon next='#lamp'/></Object>", 3, "has no Beacon")]
    [InlineData(
        "<Object>\n<Switch Id='s' pressed='#s.Pres'/></Object>",
        2,
        "has the method \"Pres\", did you mean \"Press\"?"
    )]
    [InlineData("<Object Postion='0 0 0'/>", 1, "an object has no \"Postion\", did you mean \"Position\"?")]
    [InlineData("<Object Position='0 0'/>", 1, "should be 3 numbers")]
    [InlineData("<Object>\n<Include Template='Wrong'/></Object>", 2, "includes itself")]
    [InlineData(
        "<Object>\n<Beacon>\n<parts><HevyPart/></parts></Beacon></Object>",
        3,
        "there is no Part \"HevyPart\", did you mean \"HeavyPart\"?"
    )]
    [InlineData("<Object>\n<Beacon></Object>", 2, "Beacon")]
    public void AnErrorTellsItsPlaceAndWhatWasMeant(string file, int line, string reason)
    {
        Add("Wrong", file);
        // Adding a broken template raises nothing; the error comes when it is first looked up.
        // "Wrong" is also the name that one case includes, which makes that template contain
        // itself.
        var error = Assert.Throws<TemplateException>(() => Templates.Find("Wrong"));
        Assert.StartsWith($"templates/Wrong.xml:{line}: ", error.Message);
        Assert.Contains(reason, error.Message);
    }

    [Fact]
    public void TemplatesIncludeOneAnotherAndReferInCircles()
    {
        // Lamp refers to Street by name while Street includes Lamp, so loading either one meets
        // the other.
        Add("Lamp", "<Object><Beacon period='2' home='Street'/><Object Name='bulb'/></Object>");
        Add(
            "Street",
            """
            <Object>
              <Include Template="Lamp" Name="left" Id="left" Position="1 0 0"><Beacon period="3" /></Include>
              <Include Template="Lamp" Name="right" />
              <Switch lamp="#left/bulb" />
            </Object>
            """
        );
        var street = Templates.Find("Street")!;
        // The Beacon inside the Include changes the one that Lamp brought along instead of adding
        // a second, so two periods come out, the left one replaced.
        Assert.Equal([3, 2], street.FindAll<Beacon>().Select(beacon => beacon.period));
        Assert.Same(street, street.Find<Beacon>()!.home);
        // "#left/bulb" goes first to the Id and then to a child by its name.
        Assert.Same(street.Children[0].Children[0], street.Get<Switch>()!.lamp);
    }

    /// <summary>A published folder has the servers too, which are no part of the game.</summary>
    [Fact]
    public void OtherProgramsBesideTheGameAreLeftAlone()
    {
        // An empty file is no valid assembly, so an attempt to load it would fail.
        var other = Path.Combine(AppContext.BaseDirectory, "Hexmarch.Other.dll");
        File.WriteAllBytes(other, []);
        try
        {
            // An unknown component must still give the usual message while the other file lies
            // there.
            AnErrorTellsItsPlaceAndWhatWasMeant("<Object><Becon/></Object>", 1, "there is no Component");
        }
        finally
        {
            // The folder is shared with the other tests, so the file has to go even when the
            // assertion fails.
            File.Delete(other);
        }
    }

    private static void Add(string name, string file)
    {
        var bundle = new BundleFile();
        bundle.Add($"templates/{name}.xml", Encoding.UTF8.GetBytes(file));
        Resources.AddBundle(bundle);
    }
}

public class Beacon : Component
{
    public enum Mode
    {
        Fast,
        Slow,
    }

    public float period;
    public Colour colour;
    public Mode mode;
    public Beacon? next;
    public SceneObject? home;
    public Curve strength = Curve.Straight;
    /// <summary>
    /// An Item element makes a Part, the type of the list, while another element name picks a
    /// derived type such as HeavyPart.
    /// </summary>
    public List<Part> parts = [];
    public int[] steps = [];

    public int Blinks { get; private set; }

    /// <summary>
    /// Templates wire signals to this method by name although it is private, so renaming it breaks
    /// them without a compiler error.
    /// </summary>
    private void Blink() => Blinks++;
}

[Saved]
public class Part
{
    public int weight;
    public Vector2Int at;
    public SceneObject? lamp;
}

/// <summary>
/// This type has no attribute of its own and is still found by its name in a template.
/// </summary>
public class HeavyPart : Part
{
    public int extra;
}

public class Switch : Component
{
    public readonly Signal pressed = new();
    public SceneObject? lamp;

    public void Press() => pressed.Raise();
}
