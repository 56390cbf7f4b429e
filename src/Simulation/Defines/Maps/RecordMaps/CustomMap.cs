/*
 * Reads a workshop map from two levels of its record: the seed comes from the inner data, the map
 * number and version time from the outer object.
 */
namespace Game.Defines;

using global::Core.Defines;
using Hexmarch;
using Kiv;

/// <summary>A workshop map.</summary>
public sealed class CustomMap : BaseMap
{
    public string No = "";
    public int Result;
    public DateTime Date;

    public override void SetData(Json obj)
    {
        Data = ObjectOf(obj["data"]);
        ReadPlayersMap(DefineType.CustomMap, obj, Data);
        No = ZipId = obj["map_no"].Text;
        Seed = Data["seed"].Int;
        Date = DateTools.GetDate(obj["version_time"].Int);
    }
}
