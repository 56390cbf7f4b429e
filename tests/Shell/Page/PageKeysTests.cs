/*
 * Checks that an event key handled by a global component cannot be declared by another one,
 * whichever of the two comes first. Each nested class stands for a component, and Declare reads
 * the EventKey constants of its Keys class. The declarations build on each other, so their order
 * matters.
 */
namespace Hexmarch.Tests;

using Kiv;

public sealed class PageKeysTests
{
    [Fact]
    public void NobodyTakesTheEventKeyOfAComponentThatStays()
    {
        PageKeys.Declare(typeof(Bell.Keys), "bell", isGlobal: true);
        // The same class may declare its keys again without clashing with itself.
        PageKeys.Declare(typeof(Bell.Keys), "bell", isGlobal: true);
        PageKeys.Declare(typeof(Shop.Keys), "shop");
        // Shop and Castle share "testOpen", which is allowed as long as neither is global.
        PageKeys.Declare(typeof(Castle.Keys), "castle");

        var page = Assert.Throws<EventKeyException>(() => PageKeys.Declare(typeof(Tower.Keys), "tower"));
        Assert.StartsWith("Tower declares the event key \"testRing\", but Bell handles it", page.Message);
        // The global one comes last here, yet the message still blames the page, Shop, and names
        // Gate as the handler.
        var late = Assert.Throws<EventKeyException>(() => PageKeys.Declare(typeof(Gate.Keys), "gate", isGlobal: true));
        Assert.StartsWith("Shop declares the event key \"testOpen\", but Gate handles it", late.Message);
    }

    private static class Bell
    {
        public static class Keys
        {
            [EventKey]
            public const string Ring = "testRing";
        }
    }

    private static class Tower
    {
        public static class Keys
        {
            [EventKey]
            public const string RingTheBell = "testRing";
        }
    }

    private static class Shop
    {
        public static class Keys
        {
            [EventKey]
            public const string Open = "testOpen";
        }
    }

    private static class Castle
    {
        public static class Keys
        {
            [EventKey]
            public const string Open = "testOpen";
        }
    }

    private static class Gate
    {
        public static class Keys
        {
            [EventKey]
            public const string Open = "testOpen";
        }
    }
}
