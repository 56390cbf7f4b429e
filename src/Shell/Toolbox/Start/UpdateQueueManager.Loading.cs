namespace Kiv;

using Hexmarch;
using Kiv.Ashwyrm;

public sealed partial class UpdateQueueManager
{
    /// <summary>Reads the whole profile from the backend and takes it as what the backend holds.</summary>
    public void LoadFullData(Action<Json, string>? callback = null)
    {
        PlatformLog.Info("[UpdateQueueManager] 开始加载全量数据");
        Auth.GetFullUserData(
            (data, error) =>
            {
                var profile = data.Exists ? data : Json.Object();
                if (string.IsNullOrEmpty(error))
                {
                    PlatformLog.Info($"[UpdateQueueManager] 全量数据加载成功，共 {profile.Count} 个字段");
                    Reset(profile);
                }
                else
                {
                    PlatformLog.Error($"[UpdateQueueManager] 全量数据加载失败: {error}");
                }
                callback?.Invoke(profile, error);
            }
        );
    }
}
