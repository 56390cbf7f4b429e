/*
 * Checks how Render turns a watched area into blocks to register and remove. BlockLog overrides
 * the hooks and notes each call as a short text, and Take returns the texts since the last Take
 * and empties the log. With a block size of 4, a block is 8 cells wide at level 1 and 24 at level
 * 3.
 */
namespace Hexmarch.Tests;

using Kiv;
using Kiv.MapData;

public sealed class RenderTests
{
    private readonly BlockLog _render = new();

    public RenderTests() => _render.BindBlock(new(4, 4));

    [Theory]
    [InlineData(3, BlockDirection.Left, 4)]
    [InlineData(-7, BlockDirection.Right, -4)]
    [InlineData(9, BlockDirection.Right, 12)]
    [InlineData(8, BlockDirection.Right, 4)]
    [InlineData(8, BlockDirection.Left, 12)]
    [InlineData(-8, BlockDirection.Left, -4)]
    [InlineData(-8, BlockDirection.Right, -12)]
    [InlineData(0, BlockDirection.Right, 4)]
    public void ACornerOnABorderBelongsToTheBlockInside(int x, BlockDirection corner, int centre)
    {
        _render.OnSwitchLevel(1);
        // At x = 8 two blocks meet: a right corner belongs to the one centred on 4, a left corner
        // to the one on 12.
        Assert.Equal(centre, _render.ComputeBlock(new(x, 1), corner).X);
    }

    [Fact]
    public void AParkedAreaWaitsForItsLevelAndThenOnlyChangesAreRegistered()
    {
        _render.PreCenterSize(new(50, 50), 6, 6, level: 1);
        // This area replaces the one around (50, 50) but still waits for level 1, so level 2
        // registers nothing.
        _render.ListenerNode(Vector2Int.Zero, 6, 6);
        _render.OnSwitchLevel(2);
        Assert.Equal("", _render.Take());
        _render.OnSwitchLevel(1);
        Assert.Equal("+(-4, -4) +(-4, 4) +(4, -4) +(4, 4)", _render.Take());

        // The area now spans -2 to 4 by -3 to 3, which touches the same four blocks, so nothing is
        // called.
        _render.ListenerNode(new(1, 0), 6, 6);
        Assert.Equal("", _render.Take());
        // From 5 to 11 by 1 to 7 only the blocks (4, 4) and (12, 4) are touched; the first is kept
        // and not registered again.
        _render.ListenerNode(new(8, 4), 6, 6);
        Assert.Equal("+(12, 4) -(-4, -4) -(-4, 4) -(4, -4)", _render.Take());

        // The added place reaches from 15 to 17 and so touches the registered block (12, 4). The
        // removed one starts at 16, where no block is registered. The second OnChangeLocation
        // finds nothing left to report.
        _render.OnAddLocation(new(16, 0, 2, 2));
        _render.OnRemoveLocation(new(17, 0, 2, 2));
        _render.OnChangeLocation();
        _render.OnChangeLocation();
        Assert.Equal("add(12, 4)", _render.Take());

        // After a reconnect the old blocks are forgotten, so the next switch registers without any
        // removal.
        _render.OnReady(reconnect: true);
        _render.OnSwitchLevel(3);
        Assert.Equal("+(12, 12)", _render.Take());
        Assert.Equal((false, true, false), (_render.ContainLevel(0), _render.ContainLevel(6), _render.ContainLevel(3)));
    }

    private sealed class BlockLog() : Render(0, null)
    {
        private readonly List<string> _calls = [];

        public string Take()
        {
            var calls = string.Join(' ', _calls);
            _calls.Clear();
            return calls;
        }

        protected override void ListenerNode(Vector2Int center, Vector2Int position) => _calls.Add($"+{center}");

        protected override void RemoveNode(Vector2Int center) => _calls.Add($"-{center}");

        protected override void AddLocation(Vector2Int center) => _calls.Add($"add{center}");

        protected override void RemoveLocation(Vector2Int center) => _calls.Add($"remove{center}");
    }
}
