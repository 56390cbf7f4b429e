namespace project.core.component;

using Hexmarch;
using Kiv;
using Kiv.Ashwyrm;

/// <summary>Rewarded adverts: the waiting state while one plays, and the claim of its reward.</summary>
public sealed class RewardedAdverts(CommonComponent common)
{
    private static readonly Dictionary<int, string> AdProducts = new()
    {
        [1] = "ad_raffle",
        [2] = "ad_reward",
        [3] = "ad_activity",
    };

    private int _plane;
    private Action<bool>? _callback;

    /// <summary>Waits for the advert that the caller starts with the request <c>ShowAd</c>.</summary>
    /// <param name="plane">1 raffle, 2 reward, 3 activity; any other has nothing to claim.</param>
    public void Await(int plane, Action<bool>? callback)
    {
        _plane = plane;
        _callback = callback;
        common.WaitStart();
    }

    public void OnEnded(bool watched)
    {
        common.WaitEnd();
        var callback = _callback;
        _callback = null;
        if (watched && AdProducts.TryGetValue(_plane, out var product))
            ProjectUpdateManager.single.Queue.Enqueue(async () => Tell(await ClaimAdReward(product)));
        else
            Tell(watched);

        void Tell(bool success) => callback?.Invoke(success);
    }

    private static async Task<bool> ClaimAdReward(string product)
    {
        try
        {
            var network = AdManager.settings.platforms is [var first, ..]
                ? AdManager.DefinePlatform.GetValueOrDefault(first.platform, "unknown")
                : "unknown";
            var (rewards, error) = await Shop.AdComplete(product, network);
            if (error == "")
                PlatformLog.Info($"[Ad] ClaimAdReward success: {product}, rewards={rewards?.Count ?? 0}");
            else
                PlatformLog.Warning("[Ad] ClaimAdReward failed: " + error);
            return error == "";
        }
        catch (Exception error)
        {
            PlatformLog.Error(error, "[Ad] ClaimAdReward failed");
            return false;
        }
    }
}
