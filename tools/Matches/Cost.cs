namespace Hexmarch.Matches;

using System.Diagnostics;
using Core.Basics;
using Core.Defines;
using Game;
using Game.Basics;

/// <summary>Measures the CPU time of computer players: for each turn, and for a whole room host.</summary>
public static class Cost
{
    private const int Rooms = 20;
    private const int Seconds = 480;

    public static void Print(Battlefield[] maps, bool codeAgents)
    {
        List<double> turns = [];
        Battlefield[] fields = [.. maps.Where(field => field.Seats >= 2)];
        // The first match compiles the code.
        foreach (var field in fields.Prepend(fields[0]))
        {
            var match = new ComputerMatch(
                field,
                [.. Enumerable.Range(0, field.Seats).Select(i => new Seat(AiMode.Hell, i % 4 + 1))],
                3,
                codeAgents
            );
            match.Logic.SetAiModule(
                new Timed(
                    codeAgents ? match.Core.GetModule<ServerAiModule>()! : match.Core.GetModule<GameAiModule>()!,
                    turns
                )
            );
            if (field == fields[0])
                turns.Clear();
            match.Play(Seconds);
        }
        turns.Sort();
        // Other programs interrupt the longest turns.
        turns.RemoveRange(turns.Count * 999 / 1000, turns.Count / 1000);
        // Five frames a second, one turn in each.
        var share = turns.Average() * 5 * Rooms / 1000 * 100;
        Console.WriteLine(
            $"{turns.Count} turns: mean {turns.Average():0.000} ms, 99 % below {turns[turns.Count * 99 / 100]:0.000} ms, longest {turns[^1]:0.0} ms; {Rooms} rooms take {share:0.0} % of a core"
        );
    }

    private sealed class Timed(IGameAi players, List<double> turns) : IGameAi
    {
        public void CreateAgent(int id, int brain, GamePlayer player, AiMode mode) =>
            players.CreateAgent(id, brain, player, mode);

        public void SetBuild(int agentId, Build build) => players.SetBuild(agentId, build);

        public void CancelBuild(int agentId, Build build) => players.CancelBuild(agentId, build);

        public void DestroyAgent(int id) => players.DestroyAgent(id);

        public void Clear() => players.Clear();

        public void Handle()
        {
            var start = Stopwatch.GetTimestamp();
            players.Handle();
            turns.Add(Stopwatch.GetElapsedTime(start).TotalMilliseconds);
        }
    }
}
