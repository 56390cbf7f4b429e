namespace Game.Cores;

using Kiv;

/// <summary>A match core that shows a castle map and plays no frames. The raid needs none, so no scene makes one.</summary>
public sealed class CastleCore() : GameCore("Castle")
{
    public void StartRenderOnly() => Logic.SetTransfer(BigGameService.single);

    protected override void SetPlayer() => SetPlayer(UserId);
}
