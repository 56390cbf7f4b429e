namespace Hexmarch.Tests;

using global::Game;
using global::Game.Basics;

/// <summary>What the map's author has scripted, each event at its second.</summary>
internal sealed class ScriptedEvents(GameCore core)
{
    private const int Patience = 1000;

    private readonly List<Scripted> _events =
    [
        .. (core.GetRawEvents() ?? [])
            .Select(text => Json.Parse($"{text}"))
            .Select(record => new Scripted(core, record)),
    ];

    /// <summary>They may give this building to anybody.</summary>
    public bool Change(GameBuild build) => _events.Exists(scripted => scripted.Target == build);

    /// <summary>The action that has come due without a trace; null if there is none. Call it after each frame.</summary>
    public string? FindMissed()
    {
        foreach (var scripted in _events)
            scripted.Look(core.RunTime);
        return _events.Find(scripted => scripted.IsMissed)?.Action;
    }

    private sealed class Scripted(GameCore core, Json record)
    {
        private readonly int _time = record["timeAbsolute"].Int;
        private bool _isExpected;

        public GameBuild? Target { get; } =
            GameCore.ResolveEntity(core.GameModule.GameLogicModule, record["target"]) as GameBuild;
        public string Action { get; } = record["actionParams"][0].Text;
        public bool IsMissed { get; private set; }

        public void Look(int now)
        {
            if (Target is null || Action is not ("Rebellion" or "Sacrifice"))
                return;
            // An item can make something else of it for a while, which events leave alone.
            var canChange = GameLogicModule.CanChangeByEvent(Target.ParentKey);
            if (now < _time)
                _isExpected = canChange;
            else if (now < _time + Patience)
                _isExpected &= canChange;
            else
                IsMissed = _isExpected;
        }
    }
}
