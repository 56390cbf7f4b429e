namespace Kiv;

using Game.Defines;

/// <summary>Scatters random decorations over the free land of a draft, a few in every frame.</summary>
public sealed class Beautifier(MapDraft draft)
{
    /// <summary>The upper limit of the duration; a large map makes several attempts a frame.</summary>
    private const int MostFrames = 45;

    private DefineElement? _random;
    private int _beautifyNum,
        _triesPerFrame;

    public bool IsRunning => _beautifyNum > 0;

    /// <param name="blocksPerTry">one try for so many blocks of the board</param>
    public void Start(int blocksPerTry)
    {
        _random = GameCoreManager.single.GetElementList().FirstOrDefault(element => element.Key == "random");
        _beautifyNum = _random is null ? 0 : draft.Terrain.blockList.Count / blocksPerTry;
        _triesPerFrame = (_beautifyNum + MostFrames - 1) / MostFrames;
    }

    public void Step()
    {
        var blocks = draft.Terrain.blockList;
        for (var i = 0; i < _triesPerFrame && IsRunning; i++, _beautifyNum--)
        {
            if (blocks.Count > 0)
                draft.Scatter(_random!, MathTools.ToVector2(blocks[Random.Shared.Next(blocks.Count)].offset));
        }
    }
}
