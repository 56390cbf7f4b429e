namespace Game.Defines;

using global::Core.Defines;
using Hexmarch;

/// <summary>A player-made map stored on this device.</summary>
public sealed class LocalMap : BaseMap
{
    public override void SetData(Json obj)
    {
        Data = ObjectOf(obj["data"]);
        ReadPlayersMap(DefineType.LocalMap, obj, Data);
        Seed = Id;
    }
}
