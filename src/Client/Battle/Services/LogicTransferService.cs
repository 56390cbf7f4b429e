namespace Kiv;

/// <summary>
/// Carries the reports of the rules from the frame thread to the main thread, where it replays them in order into
/// <see cref="BigGameService"/>. The frame thread never waits for the scene.
/// </summary>
public sealed class LogicTransferService : ReportReceiver, GameService
{
    public static readonly LogicTransferService single = new();

    private readonly Queue<Report> taskQueue = [];

    /// <summary>Counts the reports that the view has applied. What it shows of the match changes only with them.</summary>
    public int Applied { get; private set; }

    public void OnInit()
    {
        lock (taskQueue)
            taskQueue.Clear();
    }

    public void OnUpdate()
    {
        while (TryTake(out var report))
        {
            Applied++;
            BigGameService.single.Apply(report);
        }
    }

    /// <summary>Waiting reports would keep the whole match in memory.</summary>
    public void OnDestroy() => OnInit();

    public void AddTask(in Report report)
    {
        lock (taskQueue)
            taskQueue.Enqueue(report);
    }

    protected override void Receive(in Report report) => AddTask(report);

    private bool TryTake(out Report report)
    {
        lock (taskQueue)
            return taskQueue.TryDequeue(out report);
    }
}
