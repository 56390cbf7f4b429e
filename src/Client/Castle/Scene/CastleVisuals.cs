namespace Game.Spaces;

using System.Numerics;
using Game.Modules;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;
using CBuild = Game.Modules.CastleLogicModule.CBuild;
using CTroop = Game.Modules.CastleLogicModule.CTroop;

/// <summary>What is seen of a castle besides its board: the marks on it, and a raid's troops, shots, health bars and ruins.</summary>
public class CastleVisuals : Component
{
    /// <summary>Heights above the ground: where shots land, and where they start.</summary>
    private const float TroopY = 0.3f,
        PipY = 1.1f;

    /// <summary>Seconds of an arrow's flight, and for which a fallen troop lies there.</summary>
    private const float FlightTime = 0.18f,
        DyingTime = 0.9f;

    /// <summary>The templates.</summary>
    public SceneObject troop = null!,
        arrow = null!,
        healthBar = null!,
        ruin = null!,
        entranceMark = null!,
        coreMark = null!,
        rangeMark = null!,
        refusalMark = null!;

    private readonly Dictionary<CTroop, TroopFigure> _figures = [];
    private readonly Dictionary<CBuild, SceneObject> _buildPip = [];
    private readonly List<(CBuild Building, SceneObject Mark)> _marks = [];
    private readonly List<SceneObject> _refusals = [];
    private readonly List<(SceneObject Arrow, Vector3 From, Vector3 To, double Start)> _shots = [];
    private CastleLogicModule _logic = null!;
    private MapDraft _draft = null!;
    private SceneObject? _visRoot;

    /// <summary>Green when whole, red when fallen.</summary>
    private static Colour HpColor(float share) =>
        new(0.9f - 0.6f * share, 0.1f + 0.75f * share, 0.1f + 0.2f * share, 1);

    public void WireCallbacks(CastleLogicModule logic, MapDraft draft)
    {
        _logic = logic;
        _draft = draft;
        logic.OnTroopSpawn = SpawnTroop;
        logic.OnTroopDie = FellTroop;
        logic.OnBuildDamage = (building, _) => ShowHealth(building);
        logic.OnBuildDestroy = ShowRuin;
        logic.OnTowerFire = Shoot;
    }

    /// <summary>Takes away all that it shows, and marks the loaded layout.</summary>
    public void BuildVisuals(IEnumerable<Vector2Int> entrances, bool showRanges, bool showCore = true)
    {
        ClearVisuals();
        foreach (var entrance in entrances)
            Put(entranceMark, entrance);
        foreach (var building in _logic.Builds)
        {
            if (building.IsCore && showCore)
                _marks.Add((building, Put(coreMark, building.Pos)));
            if (building.IsTower && showRanges)
                _marks.Add((building, Put(rangeMark, building.Pos)));
        }
    }

    public void SpawnHealthBars()
    {
        foreach (var building in _logic.Builds.Where(building => !building.Destroyed))
        {
            _buildPip[building] = Put(healthBar, building.Pos);
            _marks.Add((building, _buildPip[building]));
            ShowHealth(building);
        }
    }

    public void MarkUnreachable(IEnumerable<Vector2Int> cells)
    {
        _refusals.ForEach(mark => mark.Destroy());
        _refusals.Clear();
        _refusals.AddRange(cells.Select(cell => Put(refusalMark, cell)));
    }

    protected override void EachLateFrame()
    {
        foreach (var figure in _figures.Values)
            figure.Follow(Stage.Clock.RealDelta, _logic.Ended);
        _shots.RemoveAll(shot => !Fly(shot.Arrow, shot.From, shot.To, shot.Start));
    }

    /// <summary>False once it has arrived.</summary>
    private static bool Fly(SceneObject shot, Vector3 from, Vector3 to, double start)
    {
        var flown = (float)(Stage.Clock.RealTime - start) / FlightTime;
        if (flown >= 1)
            shot.Destroy();
        else
            shot.Position = Vector3.Lerp(from, to, flown);
        return flown < 1;
    }

    private void ClearVisuals()
    {
        _figures.Clear();
        _buildPip.Clear();
        _marks.Clear();
        _refusals.Clear();
        _shots.Clear();
        _visRoot?.Destroy();
        _visRoot = new("CastleVis", SceneObject);
    }

    private Vector3 CellToWorld(Vector2Int cell) => Cells.Centre(cell) with { Y = _draft.CellY(cell) };

    private SceneObject Put(SceneObject template, Vector2Int cell) =>
        template.Clone(CellToWorld(cell), Quaternion.Identity, _visRoot);

    private void SpawnTroop(CTroop spawned)
    {
        _figures[spawned] = new(spawned, Put(troop, spawned.Pos).Get<UnitSkinItem>()!, CellToWorld);
        GameCenter.single.PlayEFF(SoundType.Deploy);
    }

    private void FellTroop(CTroop fallen)
    {
        if (!_figures.Remove(fallen, out var figure))
            return;
        figure.Skin.Play("Die");
        CallLater(nameof(FellTroop), figure.Skin.SceneObject.Destroy, DyingTime);
    }

    private void ShowHealth(CBuild building)
    {
        var share = Math.Clamp((float)building.Hp / building.MaxHp, 0, 1);
        _buildPip[building].Get<CastleHealthBar>()!.Show(share, HpColor(share));
    }

    private void ShowRuin(CBuild building)
    {
        foreach (var (_, mark) in _marks.Where(mark => mark.Building == building))
            mark.Destroy();
        _draft.ItemAt(building.Pos)?.SceneObject.Active = false;
        var remains = Put(ruin, building.Pos);
        remains.FindAll<Particles>().ForEach(dust => dust.Play());
        remains.Get<SoundSource>()?.PlayAt(remains.Position);
    }

    private void Shoot(CBuild tower, CTroop target)
    {
        var from = CellToWorld(tower.Pos) + Vector3.UnitY * PipY;
        var to = _figures[target].Skin.SceneObject.Position + Vector3.UnitY * TroopY;
        var shot = arrow.Clone(from, Vectors.LookRotation(to - from), _visRoot);
        shot.Get<SoundSource>()?.PlayAt(from);
        _shots.Add((shot, from, to, Stage.Clock.RealTime));
    }
}

/// <summary>The bar above a building during a raid.</summary>
public class CastleHealthBar : Component
{
    /// <summary>Has its origin at the bar's left end.</summary>
    public SceneObject filled = null!;
    public SpriteRenderer paint = null!;

    public void Show(float share, Colour colour)
    {
        filled.LocalScale = new(share, 1, 1);
        paint.Colour = colour;
    }
}
