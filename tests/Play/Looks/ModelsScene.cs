namespace Hexmarch.Tests;

using System.Numerics;
using Kiv;

/// <summary>Every model of one folder side by side, with its name: to see whether each can be told from the others.</summary>
public class ModelsScene : TestScene
{
    private static readonly string[] Owners =
        ["#e2574c", "#3f86d9", "#f0b93a", "#57ae5b", "#9a62c7", "#ee8a3c", "#35b3b0", "#e57bab"];

    private string _folder = "buildings";

    protected override void Build()
    {
        Resources.AddFolder(Path.Combine(Places.Root, "content"));
        var names = Resources.NamesOf<SceneObject>().Where(name => name.StartsWith($"models/{_folder}/")).ToArray();
        if (_folder is "buildings" or "troops" or "walls" or "nature")
            SmallMap.Thing("table", new Box { Size = new(14, 0.3f, 8.4f), Position = new(0, -0.3f, -0.9f), Paint = Paint.Of(new(0.6f, 0.72f, 0.38f)) });
        const int Columns = 9;
        for (var i = 0; i < names.Length; i++)
        {
            var place = new Vector3((i % Columns - (Columns - 1) / 2f) * 1.35f, 0, (1.4f - i / Columns) * 1.7f);
            var model = Templates.Find(names[i])!.Clone(place, Quaternion.Identity);
            if (_folder == "troops") (model.LocalScale, model.LocalAngles) = (new(2.6f), new(0, 160, 0));
            if (Colour.TryParse(Owners[i % Owners.Length], out var colour) && _folder is "buildings" or "troops" or "walls")
                foreach (var part in model.FindAll<Drawn>()) part.Material.Colour = colour;

            model.Get<AnimationPlayer>()?.Play("Walk");

            var sign = new SceneObject("name") { LocalPosition = place + new Vector3(0, 0.12f, -0.74f), LocalScale = new(0.2f) };
            sign.Add<FaceCamera>();
            sign.Add<WorldText>().Text = names[i].Split('/')[^1];
        }
        SmallMap.Eye(new(0, 7.2f, -7.4f), 45).FieldOfView = 44;
    }

    [Theory]
    [InlineData("buildings")]
    [InlineData("ground")]
    [InlineData("roads")]
    [InlineData("rivers")]
    [InlineData("sea")]
    [InlineData("nature")]
    [InlineData("troops")]
    [InlineData("walls")]
    public void EachIsOneOfAKind(string folder)
    {
        _folder = folder;
        Open(1600, 900);
        Run(0.5f);
        Screenshot(folder, fine: true);
    }
}
