namespace project.core.request;

using System.Collections;
using Hexmarch;
using Kiv;
using project.core.define;

/// <summary>The account as the login, settings and profile screens use it: records instead of positional arrays.</summary>
public sealed class CoreRequest : RequestDefine
{
    public static readonly CoreRequest Instance = new();

    /// <summary>The game's profile, registered at start.</summary>
    public static ICoreApi CoreApi
    {
        get =>
            field
            ?? throw new InvalidOperationException("CoreRequest.CoreApi is used before the game has registered it");
        set;
    }

    /// <summary>The signed-in player. The record is also kept as the relation data "info".</summary>
    public static void Self(Action<Json> callback)
    {
        var user = Define.Parse(UserInfo.fields, CoreApi.Self());
        Define.SetRelationData(RelationData.INFO, user);
        callback(user);
    }

    /// <summary>Sets the one receiver of the player's record after every change.</summary>
    public static void OnUserChange(Action<Json> cb) =>
        CoreApi.RegisterUserChange(user => cb(Define.Parse(UserInfo.fields, user)));

    /// <summary>Sets the one receiver of granted rewards.</summary>
    public static void OnGetReward(Action<Json> cb) =>
        CoreApi.RegisterUserGetReward(rewards => cb(Define.ParseList(ShowDataInfo.fields, rewards, "rewards")));

    public static void GetLoginCode(Action<Json> callback) =>
        CoreApi.GetLoginCode(
            (info, error) =>
            {
                ReportFailure(error);
                callback(info);
            }
        );

    public static void ValidRedemptionCode(string code, Action<bool> cb) =>
        CoreApi.ValidRedemptionCode(
            code,
            (success, error) =>
            {
                ReportFailure(error);
                cb(success);
            }
        );

    public static void AddEvent(string e, string id, Json mate, Action<bool> callback) =>
        CoreApi.AddEvent(e, id, mate, callback);

    public static void GetCustomRecord(string no, Action<Json> callback) => CoreApi.GetCustomRecord(no, callback);

    /// <summary>Loads the configuration table as one record and keeps it as the reference data "config".</summary>
    public static void Config(Action<Json> callback)
    {
        var entries = Json.Object();
        foreach (var (index, row) in Define.LoadData(ConfigData.type).Index())
        {
            try
            {
                var key = ConfigKey(row);
                entries[key] = Define.Parse(ConfigInfo.GetFields(key), row);
            }
            catch (ConversionException error)
            {
                PlatformLog.Error(error, $"[Define] table {ConfigData.type}: record {index + 1} is damaged");
            }
        }
        var config = Define.Refresh(ConfigData.fields, entries);
        Define.SetRefererData(ConfigData.type, config);
        callback(config);
    }

    /// <summary>One entry of the loaded configuration, refreshed. An entry that is not loaded counts as empty.</summary>
    public static void Config(string key, IReadOnlyList<Field> fields, Action<Json> callback) =>
        callback(Define.Refresh(fields, Define.GetRefererData(ConfigData.type, key)));

    private static string ConfigKey(object? row) =>
        row is IList { Count: > 0 } elements
            ? Field.String(elements[0]).Text
            : throw new ConversionException(row, "a configuration row");

    private static void ReportFailure(string? error)
    {
        if (error != "")
            Instance.Error(0, error);
    }
}
