/*
 * Lays out the models of one folder in rows with name signs and checks that no two have the same
 * shape and paint. The test sets _folder before opening the scene, because Build reads it to
 * choose rows, table and camera. Build calls Show for each model, and Show stores a hash from
 * ShapeOf in _shapes. After the picture is taken, the test groups those hashes and reports names
 * that share one.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;

/// <summary>
/// Every model of one folder side by side, with its name: to see whether each can be told from the others. Buildings
/// stand in families, each a level further to the right.
/// </summary>
public class ModelsScene : TestScene
{
    private const float Width = 1.7f;
    private const float Depth = 1.9f;

    /// <summary>
    /// Only buildings named here are shown and compared, so a new one has to be added. Each name
    /// must exist as a model, or Show fails.
    /// </summary>
    private static readonly string[] Families =
    [
        "base camp fort castle bigBase",
        "train house flat mansion ground",
        "tower guard watch arrow cannon bunker bigTower",
        "rebel outpost stronghold fortress",
        "jt jtMiddle jtLarge",
        "machine shipyard hangar wharf gate mine",
        "custom hyTree rubble yard",
    ];

    private readonly Dictionary<string, int> _shapes = [];
    private string _folder = "buildings";

    protected override void Build()
    {
        Resources.AddFolder(Path.Combine(Places.Root, "content"));
        var rows = _folder == "buildings" ? [.. Families.Select(family => family.Split(' '))] : InRows(9);
        // The longest row sets the width, and shorter rows start at the same left edge. Max fails
        // on an empty list, so the folder must hold at least one model.
        var width = rows.Max(row => row.Length) * Width;
        var depth = rows.Length * Depth;
        if (_folder is "buildings" or "troops" or "walls" or "nature" or "things" or "areas")
        {
            SmallMap.Thing(
                "table",
                new Box
                {
                    Size = new(width + 1, 0.3f, depth + 1),
                    Position = new(0, -0.3f, 0),
                    Paint = Paint.Of(new(0.6f, 0.72f, 0.38f)),
                }
            );
        }

        for (var row = 0; row < rows.Length; row++)
        {
            for (var i = 0; i < rows[row].Length; i++)
            {
                Show(
                    rows[row][i],
                    new((i + 0.5f) * Width - width / 2, 0, depth / 2 - (row + 0.5f) * Depth),
                    (row * 3 + i) % 8 + 1
                );
            }
        }

        // Takes whichever needs more room, depth or width: for buildings 12.1 against 6.9, times
        // 2.9, gives about 35. The narrow view of 22 is what calls for so great a distance.
        var distance = MathF.Max(depth * 0.85f + 0.8f, width * 0.58f) * 2.9f;
        SmallMap.Eye(new Vector3(0, 0.7f, -0.7f) * distance, 45).FieldOfView = 22;
    }

    private string[][] InRows(int length) =>
        [
            .. Resources
                .NamesOf<SceneObject>()
                .Where(name => name.StartsWith($"models/{_folder}/"))
                .Select(name => name.Split('/')[^1])
                // The ground's other models are this one with another paint.
                .Where(name => name != "tile")
                .Chunk(length),
        ];

    private void Show(string name, Vector3 place, int owner)
    {
        var model = Templates.Find($"models/{_folder}/{name}")!.Clone(place, Quaternion.Identity);
        // The hash is taken before size, turn, owner and walk are set. It includes rotations and
        // materials, so two equal models with different owners would otherwise count as different.
        _shapes[name] = ShapeOf(model);
        if (_folder == "troops")
        {
            model.LocalScale = new(1.9f);
            model.LocalAngles = new(0, 150, 0);
        }
        if (_folder is "buildings" or "troops" or "walls")
            Owners.Give(model, owner);
        model.Get<AnimationPlayer>()?.Play("Walk");

        var sign = new SceneObject("name")
        {
            LocalPosition = place + new Vector3(0, 0.1f, -0.82f),
            LocalScale = new(0.24f),
        };
        sign.Add<FaceCamera>();
        sign.Add<WorldText>().Text = name;
    }

    [Theory]
    [InlineData("buildings")]
    [InlineData("ground")]
    [InlineData("roads")]
    [InlineData("rivers")]
    [InlineData("sea")]
    [InlineData("nature")]
    [InlineData("things")]
    [InlineData("areas")]
    [InlineData("troops")]
    [InlineData("walls")]
    public void EachIsOneOfAKind(string folder)
    {
        _folder = folder;
        Open(1600, folder == "buildings" ? 1400 : 900);
        Run(3);
        Screenshot(folder, fine: true);

        // Grouping by hash and keeping the names lets a failure list the models that match, joined
        // by " = ".
        var copies = _shapes.GroupBy(shape => shape.Value, shape => shape.Key).Where(models => models.Count() > 1);
        Assert.Empty(copies.Select(models => string.Join(" = ", models)));
    }

    private static int ShapeOf(SceneObject model)
    {
        // HashCode uses a new seed in each process, so these numbers can only be compared within
        // one run. Order counts as well: the same parts found in another order give another hash.
        var shape = new HashCode();
        foreach (var part in model.FindAll<MeshRendererBase>())
        {
            // Measured from the model's own position, since each stands elsewhere on the table.
            shape.Add(part.SceneObject.Position - model.Position);
            shape.Add(part.SceneObject.Rotation);
            foreach (var material in part.Materials)
                shape.Add(material);
            foreach (var point in part.Mesh?.Positions ?? [])
                shape.Add(point);
            foreach (var colour in part.Mesh?.Colours ?? [])
                shape.Add(colour);
        }
        return shape.ToHashCode();
    }
}
