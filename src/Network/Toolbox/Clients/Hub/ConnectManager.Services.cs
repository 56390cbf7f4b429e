namespace Kiv.Halvex;

using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;

/// <summary>
/// The two centre services that work on scenes and maps. They live in a higher project, which supplies them.
/// </summary>
public static partial class ConnectManager
{
    // So much must a synchronised value change before it is sent: a squared length, degrees, a difference.
    public static float precisionForVectorSynchronization { get; set; } = 0.01f;
    public static float precisionForQuaternionSynchronization { get; set; } = 1;
    public static float precisionForFloatSynchronization { get; set; } = 0.01f;

    /// <summary>Setting it registers the service on the centre client.</summary>
    public static ObjectSync ObjectSync
    {
        get => field ?? throw new InvalidOperationException("no service for synchronising objects was supplied");
        set
        {
            field = value;
            value.Register(CenterClient, ServiceNumber.ObjectSync);
            SerializeTypes.Register("g", value.SceneObjectType, SceneObjectSerializeFormatter.instance);
        }
    }

    /// <summary>Setting it registers the service on the centre client.</summary>
    public static MapNodeFeed MapNodeFeed
    {
        get => field ?? throw new InvalidOperationException("no feed of map nodes was supplied");
        set
        {
            field = value;
            value.Register(CenterClient, ServiceNumber.MapNodes);
        }
    }
}
