namespace Kiv;

using System.Numerics;
using Hexmarch;

/// <summary>Where the figures of a troop stand around its middle, for each number of figures.</summary>
public sealed class FormationSettings
{
    public List<FormationItem> formationItems = [];

    public struct FormationItem()
    {
        public string key = "";
        public List<Vector2> values = [];
    }
}
