/*
 * Sets up a raid's map from JSON: players and seed come from the data, the other values are fixed.
 */
namespace Game.Defines;

using global::Core.Defines;
using Hexmarch;

/// <summary>The map of a castle raid.</summary>
public sealed class CastleMap : BaseMap
{
    public void SetCastleData(Json? data, string path)
    {
        this.path = path;
        // Null or anything but an object becomes an empty object, so the reads below have
        // something to index.
        Data = data is { IsObject: true } ? data : Json.Object();
        PlayerList = SeatsOf(Data);
        Seed = Data["seed"].Int;
        Type = DefineType.LocalMap;
        EndType = "time";
        Official = true;
    }
}
