namespace Game.Spaces;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;
using project.game.define;

/// <summary>
/// A place on the menu's stage. It finds the model for the keys that the pages send, and dresses it in the colour that
/// the material group "Showcase" has for the skin or the commander.
/// </summary>
public sealed class StageSkin : ShowcaseSkin
{
    private const string ColourGroup = "Showcase";
    private const string Greeting = "Greet";

    private static readonly string[] Sizes = ["small", "middle", "large"];

    private string _shown = "";

    public enum Role
    {
        /// <summary>Named "KEY-SIZE", by the key of a commander, of the commander's troops or of a skin.</summary>
        Commander,

        /// <summary>Named like a commander: the troops of that size.</summary>
        Troop,

        /// <summary>Named by the key of a hero or of a skin.</summary>
        Hero,

        /// <summary>Named "FAMILY-KEY".</summary>
        Building,
    }

    public Role role;

    /// <summary>Another place, which is given the same name: the troops beside a commander.</summary>
    public StageSkin? companion;

    /// <summary>The page names the model again after every change of the profile, which must not restart it.</summary>
    public override void Set(string name)
    {
        if (name == _shown)
            return;
        _shown = name;
        base.Set(name);
        companion?.Set(name);
        if (role is Role.Commander or Role.Hero)
            skin?.Find<AnimationPlayer>()?.Play(Greeting);
    }

    protected override SceneObject? Replace(SceneObject? shown, string name)
    {
        shown?.Destroy();
        var (template, colour) = Resolve(name.Split('-'));
        var model = Templates.Find(template)?.Clone(SceneObject);
        if (model is null)
        {
            PlatformLog.Error($"the menu has no model for the {role} \"{name}\"");
            return null;
        }
        model.LocalRotation = Quaternion.Identity;
        MapModel.Paint(model, MaterialTools.Get(ColourGroup, colour));
        return model;
    }

    private (string Template, string Colour) Resolve(string[] words)
    {
        if (role == Role.Building)
            return ($"models/buildings/{words[^1]}", "building");
        var skinRow = FindRow(StrengthenData.type, row => row["key"].Text == words[0]);
        var key = skinRow.Exists ? skinRow["category"].Text : words[0];
        if (role == Role.Hero)
            return ($"models/heroes/{key}", words[0]);
        var commander = FindRow(CharacterData.type, row => row["key"].Text == key || TroopOf(row) == key);
        var colour = skinRow.Exists ? words[0] : commander["key"].Text;
        var level = Array.IndexOf(Sizes, words[^1]) + 1;
        return role == Role.Troop
            ? ($"Skins/UnitItem/{TroopOf(commander)}-{level}", colour)
            : ($"models/commanders/{commander["key"].Text}", colour);
    }

    private static string TroopOf(Json commander) => commander["unitInfo"]["key"].Text;

    private static Json FindRow(string table, Func<Json, bool> isWanted) =>
        Define.GetRefererData(table).FirstOrDefault(isWanted, Json.Missing);
}
