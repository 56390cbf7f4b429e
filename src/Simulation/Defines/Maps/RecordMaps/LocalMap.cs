namespace Game.Defines;

using global::Core.Defines;
using Hexmarch;
using Kiv;

// Maps that are described by a record made at run time.

/// <summary>A map that the player has built and kept on this device.</summary>
public sealed class LocalMap : BaseMap
{
    public override void SetData(Json obj)
    {
        Data = ObjectOf(obj["data"]);
        ReadPlayersMap(DefineType.LocalMap, obj, Data);
        Seed = Id;
    }
}
