namespace Game.Managers;

using Hexmarch;
using Kiv;

// The one way to change the profile. What is stored with Write tells the screens and the player's other devices by itself;
// Remember is for what only this device knows, such as the chosen map.
public sealed partial class GameSingleManager
{
    private int _openChanges;
    private bool _isOwnChange;
    private bool _hasChanged;

    /// <summary>
    /// All that is written until the result is disposed is one change: a crash leaves all of it or none, and the screens hear
    /// of it once, at its end. Changes nest; a value that is written outside of one is a change by itself.
    /// </summary>
    /// <param name="isOwn">
    /// False for what every device of the player does alike, such as a new day: it does not make this device's copy of the
    /// profile newer than the others.
    /// </param>
    public IDisposable Change(bool isOwn = true)
    {
        if (_openChanges++ == 0)
            _isOwnChange = isOwn;
        return new OpenChange(this);
    }

    private static void Write(string key, int value)
    {
        using var change = single.Change();
        single._hasChanged = true;
        Remember(key, value);
    }

    private static void Write(string key, string value)
    {
        using var change = single.Change();
        single._hasChanged = true;
        Remember(key, value);
    }

    private static void Write(string key, Json value) => Write(key, value.ToString());

    private static void Remember(string key, int value) => CacheTools.SetVal(key, value, player: true);

    private static void Remember(string key, string value) => CacheTools.SetVal(key, value, player: true);

    private static void Remember(string key, Json value) => Remember(key, value.ToString());

    private sealed class OpenChange(GameSingleManager profile) : IDisposable
    {
        private readonly IDisposable _batch = CacheTools.BatchPlayer();

        public void Dispose()
        {
            var isWhole = --profile._openChanges == 0 && profile._hasChanged;
            if (isWhole && profile._isOwnChange)
                profile.SaveChangeTime();
            _batch.Dispose();
            if (!isWhole)
                return;
            profile._hasChanged = false;
            profile.ChangeInfo();
        }
    }
}
