namespace Kiv.Halvex.Lan;

using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;

/// <summary>The feed on a connection that somebody else opens: it delivers notices and ignores connects.</summary>
public sealed class ChessServiceLan : ChessService
{
    private ChessServiceLan() { }

    public static new void Register(Vorlan vorlan, byte no) => Attach(vorlan, no, new ChessServiceLan());

    public override void OnConnect(bool success) { }

    public override void OnReconnect(bool success) { }
}
