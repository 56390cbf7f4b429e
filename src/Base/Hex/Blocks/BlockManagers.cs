/*
 * Turns the steps computed by a BlockWindow into calls: each step is a notice and a block, passed
 * first to the bound BlockNotice and then to the event field of that notice. Init sets the size,
 * UpdateCenter or UpdateSimple then follows a position, and Update changes the size later. Steps
 * are computed lazily, so listeners run in the middle of the window's own update. BlockSyncManager
 * finishes them within the call, while BlockManager hands them out as a coroutine.
 */
namespace Kiv;

using System.Collections;
using System.Numerics;

/// <summary>Receives the block events of a window. A <see cref="BlockManager"/> runs the returned coroutines.</summary>
public interface BlockNotice
{
    IEnumerator? OnKeep(Block block);
    IEnumerator? OnUpdateBefore(Block block);
    /// <summary>
    /// After a size change the block can be a strip of ground: Center and Gap then describe its
    /// rectangle, and Position stays 0.
    /// </summary>
    IEnumerator? OnAddBlock(Block block);
    IEnumerator? OnRemoveBlock(Block block);
    IEnumerator? OnUpdateAfter(Block block);
}

public abstract class BlockWindow<TListener> : BlockWindow
    where TListener : Delegate
{
    public TListener? OnKeepEvent;
    public TListener? OnUpdateBeforeEvent;
    public TListener? OnAddBlockEvent;
    public TListener? OnRemoveBlockEvent;
    public TListener? OnUpdateAfterEvent;
    private BlockNotice? _notice;

    public void Init(int gap, int wrap) => Init(gap, gap, wrap, wrap);

    public void Init(int xGap, int zGap, int wrap, BlockNotice? notice = null) => Init(xGap, zGap, wrap, wrap, notice);

    /// <summary>Sets half the block size and the margin.</summary>
    public virtual void Init(int xGap, int zGap, int xWrap, int zWrap, BlockNotice? notice = null)
    {
        // Replaces the receiver, so a call without a notice unbinds the previous one.
        _notice = notice;
        Gap = new(xGap, zGap);
        // With a gap of 10 and a wrap of 2, the block around 0 spans -10 to 10, but the window
        // stays until the position leaves -12 to 12.
        GapWrap = new(xGap + xWrap, zGap + zWrap);
        Middle = new() { Gap = Gap, GapWrap = GapWrap };
    }

    protected IEnumerator? Notify(Notice notice, Block block) =>
        notice switch
        {
            Notice.Keep => _notice?.OnKeep(block),
            Notice.UpdateBefore => _notice?.OnUpdateBefore(block),
            Notice.Add => _notice?.OnAddBlock(block),
            Notice.Remove => _notice?.OnRemoveBlock(block),
            _ => _notice?.OnUpdateAfter(block),
        };

    protected TListener? Listeners(Notice notice) =>
        notice switch
        {
            Notice.Keep => OnKeepEvent,
            Notice.UpdateBefore => OnUpdateBeforeEvent,
            Notice.Add => OnAddBlockEvent,
            Notice.Remove => OnRemoveBlockEvent,
            _ => OnUpdateAfterEvent,
        };
}

/// <summary>A window that updates synchronously. A block size of 0 switches it off.</summary>
public sealed class BlockSyncManager : BlockWindow<BlockSyncManager.BlockDelegate>
{
    public delegate void BlockDelegate(Block block);

    protected override bool CanLayOut => HasSize;
    protected override bool RepeatsAfterMove => false;

    public override void Init(int xGap, int zGap, int xWrap, int zWrap, BlockNotice? notice = null)
    {
        base.Init(xGap, zGap, xWrap, zWrap, notice);
        // The next positioning then reports its blocks as added and none as removed, even if the
        // position is still inside the old middle block.
        init = false;
        currentSet = [];
    }

    public void Update(int gap, int wrap) => Update(gap, gap, wrap, wrap);

    public void Update(int xGap, int zGap, int wrap) => Update(xGap, zGap, wrap, wrap);

    public void Update(int xGap, int zGap, int xWrap, int zWrap)
    {
        if (Resize(xGap, zGap, xWrap, zWrap))
            UpdateInline();
    }

    public void UpdateInline() => Run(ResizeSteps());

    public void UpdateCenter(Vector3 tmpPosition) => Run(CenterSteps(tmpPosition));

    public void UpdateSimple(Vector3 tmpPosition) => Run(SimpleSteps(tmpPosition));

    private void Run(IEnumerable<(Notice, Block)> steps)
    {
        foreach (var (notice, block) in steps)
        {
            // The returned enumerator is dropped, so a notice written as an iterator does not run
            // its body here.
            Notify(notice, block);
            Listeners(notice)?.Invoke(block);
        }
    }
}

/// <summary>
/// A window whose updates are coroutines: each listener may take several frames before the next one is called.
/// </summary>
public sealed class BlockManager : BlockWindow<BlockManager.BlockDelegate>
{
    public delegate IEnumerator? BlockDelegate(Block block);

    protected override bool CanLayOut => true;
    protected override bool RepeatsAfterMove => true;

    public IEnumerator Update(int gap, int wrap) => Update(gap, gap, wrap, wrap);

    public IEnumerator Update(int xGap, int zGap, int wrap) => Update(xGap, zGap, wrap, wrap);

    /// <summary>
    /// Resize runs at the call, the rebuild only as the result is enumerated. Before the first
    /// positioning the size is not stored, because init is tested first.
    /// </summary>
    public IEnumerator Update(int xGap, int zGap, int xWrap, int zWrap) =>
        init && Resize(xGap, zGap, xWrap, zWrap) ? UpdateInline() : Run([]);

    public IEnumerator UpdateInline() => Run(ResizeSteps());

    public IEnumerator UpdateCenter(Vector3 tmpPosition) => Run(CenterSteps(tmpPosition));

    public IEnumerator UpdateSimple(Vector3 tmpPosition) => Run(SimpleSteps(tmpPosition));

    private IEnumerator Run(IEnumerable<(Notice, Block)> steps)
    {
        // Enumerate to the end: waitUpdate stays set between steps, and meanwhile new positions
        // are only recorded.
        foreach (var (notice, block) in steps)
        {
            // The caller must finish this nested enumerator before resuming, or the event
            // listeners start too early.
            if (Notify(notice, block) is { } noticeSteps)
                yield return noticeSteps;
            if (Listeners(notice)?.Invoke(block) is { } listenerSteps)
                yield return listenerSteps;
        }
    }
}
