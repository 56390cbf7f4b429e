namespace Kiv;

using System.Numerics;
using Hexmarch;

/// <summary>
/// The kinds of road. Maps store a road by its place in this list, so entries are only ever added at the end.
/// </summary>
public sealed class TerrainRoadTypeSettings
{
    public List<string> roads = [];
}
