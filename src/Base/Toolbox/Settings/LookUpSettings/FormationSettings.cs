namespace Kiv;

using System.Numerics;

/// <summary>The positions of a troop's figures relative to its centre, for each number of figures.</summary>
public sealed class FormationSettings
{
    public List<FormationItem> formationItems = [];

    public struct FormationItem()
    {
        public string key = "";
        public List<Vector2> values = [];
    }
}
