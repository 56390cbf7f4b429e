namespace Kiv.TapTap;

/// <summary>China's check of a player's age and play time: turns the kit's result codes into a status.</summary>
public static class Antiaddiction
{
    private const int Passed = 500;
    private const int OutsidePlayPeriod = 1030;
    private const int TimeUsedUp = 1050;
    private const int AgeLimit = 1100;
    private const int MinimumAge = 16;

    /// <param name="IsMoreTime">The play time is used up.</param>
    public readonly record struct RealInfo(bool IsUnderAge, int RemainingTime, bool IsMoreTime);

    /// <summary>Hears every result until <see cref="Exit"/>; null means that the player is not verified.</summary>
    internal static Action<RealInfo?>? Callback { get; set; }

    public static void Init() =>
        TapTap.Sdk?.RegisterCompliance(
            (code, message) =>
            {
                LogTools.Log("taptap anti code: {0} error Message: {1}", [code, message]);
                ProjectUpdateManager.single.Queue.Enqueue(() => Evaluate(code));
            }
        );

    /// <summary>Starts the check for the account.</summary>
    public static void Valid(TapTapAccount account, Action<RealInfo?> callback)
    {
        Callback = callback;
        TapTap.Sdk?.StartCompliance(account.UnionId);
    }

    public static void Exit()
    {
        Callback = null;
        TapTap.Sdk?.ExitCompliance();
    }

    private static async Task Evaluate(int code)
    {
        if (Callback is null || TapTap.Sdk is not { } sdk)
            return;
        if (code is not (Passed or OutsidePlayPeriod or TimeUsedUp or AgeLimit))
        {
            Callback(null);
            return;
        }
        var age = await sdk.GetAgeRange();
        var remainingTime = await sdk.GetRemainingTime();
        var isUnderAge = age < MinimumAge || code is OutsidePlayPeriod or AgeLimit;
        Callback?.Invoke(new(isUnderAge, remainingTime, IsMoreTime: code == TimeUsedUp));
    }
}
