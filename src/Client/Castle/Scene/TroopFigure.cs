namespace Game.Spaces;

using System.Numerics;
using global::Core.Defines;
using Hexmarch;
using Kiv;
using CTroop = Game.Modules.CastleLogicModule.CTroop;

/// <summary>The model of one troop in a raid. Many share a cell, so each has its own offset within it.</summary>
internal sealed class TroopFigure
{
    /// <summary>Radians between the offsets of consecutive troops, so that no two overlap.</summary>
    private const float GoldenAngle = 2.4f;

    /// <summary>From the middle of the cell, on the road and round a building.</summary>
    private const float MarchSpread = 0.2f,
        SiegeSpread = 0.55f;

    /// <summary>The rate of the exponential smoothing towards the simulated position, per second.</summary>
    private const float CatchUpRate = 12;

    private readonly CTroop _troop;
    private readonly Func<Vector2Int, Vector3> _cellToWorld;
    private readonly Vector3 _side;
    private long _shownHit;
    private bool _isRunning;

    public TroopFigure(CTroop troop, UnitSkinItem skin, Func<Vector2Int, Vector3> cellToWorld)
    {
        _troop = troop;
        _cellToWorld = cellToWorld;
        _side = new(MathF.Sin(troop.Id * GoldenAngle), 0, MathF.Cos(troop.Id * GoldenAngle));
        Skin = skin;
        skin.Set((Identity)Global.GetIdentity(1), Group.None, Relation.Self);
        skin.Appear(cellToWorld(troop.Pos));
    }

    public UnitSkinItem Skin { get; }

    public void Follow(float seconds, bool isRaidOver)
    {
        var here = _cellToWorld(_troop.Pos);
        var isMarching = _troop.Path is not null && _troop.PathIndex < _troop.Path.Count;
        var place = isMarching
            ? Vector3.Lerp(here, _cellToWorld(_troop.Path![_troop.PathIndex]), _troop.MoveAccum) + _side * MarchSpread
            : here + _side * SiegeSpread;
        var closed = 1 - MathF.Exp(-CatchUpRate * seconds);
        Skin.Step(Vector3.Lerp(Skin.SceneObject.LocalPosition, place, closed), seconds);
        if (!isMarching)
            Skin.LookAt(here);

        var runs = isMarching && !isRaidOver;
        if (runs != _isRunning)
            Skin.Play(runs ? "Run" : "Idle");
        _isRunning = runs;
        if (_troop.LastAtk != _shownHit && Skin.IsIdle)
            Skin.Play("Attack");
        _shownHit = _troop.LastAtk;
    }
}
