namespace Hexmarch.Tests;

using Kiv.Cache;

public class CacheTests
{
    /// <summary>
    /// A plain letter is added, a letter after "?" is read with Get, a letter after "=" is checked with Contains.
    /// </summary>
    [Theory]
    [InlineData("lru", "ab ?a c", "b")]
    [InlineData("lru", "ab =a c", "a")]
    [InlineData("lru", "ab a cd", "ba")]
    [InlineData("lfu", "ab ?a cd", "bc")]
    [InlineData("lfu", "abc", "a")]
    [InlineData("lfu", "ab b c ?c ?c d", "ab")]
    [InlineData("lfu", "ab ?a ?b =b c", "a")]
    public void AFullCacheEvictsTheRightEntry(string kind, string steps, string dropped)
    {
        var seen = "";
        void Dropped(char key, int value)
        {
            seen += key;
            Assert.Equal(key, value);
        }
        ICache<char, int> cache =
            kind == "lru" ? new LRUCache<char, int>(2, Dropped) : new LFUCache<char, int>(2, Dropped);
        for (var i = 0; i < steps.Length; i++)
        {
            if (steps[i] == '?')
            {
                Assert.True(cache.Get(steps[++i], out var value));
                Assert.Equal(steps[i], value);
            }
            else if (steps[i] == '=')
            {
                Assert.True(cache.Contains(steps[++i]));
            }
            else if (steps[i] != ' ')
            {
                cache.Add(steps[i], steps[i]);
            }
        }
        Assert.Equal(dropped, seen);
        Assert.False(cache.Get(dropped[0], out _));
    }

    [Fact]
    public void ACacheOfCapacityZeroStaysEmpty()
    {
        foreach (
            ICache<string, int> cache in new ICache<string, int>[]
            {
                new LRUCache<string, int>(0),
                new LFUCache<string, int>(0),
            }
        )
        {
            cache.Add("a", 1);
            Assert.False(cache.Contains("a"));
        }
    }
}
