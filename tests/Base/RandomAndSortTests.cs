namespace Hexmarch.Tests;

public class RandomAndSortTests
{
    /// <summary>Stored replays depend on these numbers: they must never change.</summary>
    [Fact]
    public void ASeedGivesItsPinnedNumbers()
    {
        var random = new SeededRandom(12345);
        Assert.Equal(
            [143337951, 150666398, 1663795458, 1097663221, 1712597933],
            Enumerable.Range(0, 5).Select(_ => random.Next())
        );
        random.Reseed(0);
        Assert.Equal([72, 81, 76, 55, 20], Enumerable.Range(0, 5).Select(_ => random.Next(0, 100)));
    }

    [Fact]
    public void DrawsAreThoseOfTheSeededPlatformGenerator()
    {
        foreach (var seed in new[] { 0, 1, -1, 42, int.MaxValue, int.MinValue, 200_000_123 })
        {
            var ours = new SeededRandom(99);
            ours.Reseed(seed);
            var theirs = new Random(seed);
            for (var i = 0; i < 500; i++)
            {
                Assert.Equal(theirs.Next(), ours.Next());
                Assert.Equal(theirs.Next(i), ours.Next(i));
                Assert.Equal(theirs.Next(-i, 2 * i), ours.Next(-i, 2 * i));
                Assert.Equal(theirs.Next(int.MinValue, int.MaxValue), ours.Next(int.MinValue, int.MaxValue));
                Assert.Equal(theirs.NextDouble(), ours.NextDouble());
            }
        }
    }

    [Theory]
    [InlineData(2)]
    [InlineData(3)]
    [InlineData(16)]
    [InlineData(17)]
    [InlineData(100)]
    [InlineData(3000)]
    public void SortsKeepTheirTieOrder(int count)
    {
        var random = new Random(count);
        var entries = Enumerable
            .Range(0, count)
            .Select(place => (Key: random.Next(count / 3 + 1), Place: place))
            .ToList();

        var stable = entries.ToList();
        StableSort.Sort(stable, (a, b) => a.Key.CompareTo(b.Key));
        Assert.Equal(entries.OrderBy(entry => entry.Key), stable);

        var settled = entries.ToList();
        SettledSort.Sort(settled, (a, b) => a.Key.CompareTo(b.Key));
        entries.Sort((a, b) => a.Key.CompareTo(b.Key));
        Assert.Equal(entries, settled);
    }

    [Fact]
    public void TheWorstCaseEndsInTheHeapSortWithTheSameTies()
    {
        // Median-of-three killer: the pivots are always the worst.
        var keys = new int[4000];
        for (int i = 0, half = keys.Length / 2; i < half; i++)
        {
            keys[i] = i % 2 == 0 ? i + 1 : half + i + 1 - (half % 2);
            keys[half + i] = 2 * (i + 1);
        }
        var entries = keys.Select((key, place) => (Key: key / 2, Place: place)).ToList();
        var settled = entries.ToList();
        SettledSort.Sort(settled, (a, b) => a.Key.CompareTo(b.Key));
        entries.Sort((a, b) => a.Key.CompareTo(b.Key));
        Assert.Equal(entries, settled);
    }
}
