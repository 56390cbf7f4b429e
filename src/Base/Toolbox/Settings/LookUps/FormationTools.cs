/*
 * Loads the formations once into a static table keyed by text, from which Get scales positions by
 * a radius.
 */
namespace Kiv;

using System.Globalization;
using System.Numerics;
using Hexmarch;

/// <summary>The positions of a troop's figures relative to its centre.</summary>
public static class FormationTools
{
    private static readonly LookUp<string, List<Vector2>> Table = new(
        LoadSettings().formationItems.Select(item => (item.key, item.values))
    );

    public static FormationSettings LoadSettings() => SettingsAsset.Load<FormationSettings>();

    /// <summary>
    /// Builds a new list per call, so scaling leaves the table unchanged.
    /// </summary>
    public static List<Vector2> Get(int key, float radius) =>
        [.. Table.Get(key.ToString(CultureInfo.InvariantCulture), []).Select(position => position * radius)];
}
