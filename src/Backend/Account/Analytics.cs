/*
 * Builds the bodies of analytics requests and hands them to Api.Report with a text that names the
 * call. The Report methods ask Auth.IsLogin first, so what happens before a login is dropped, not
 * kept for later. GetDeviceInfo works without a login; its channel code is empty until SetChannel
 * has been called.
 */
namespace Kiv.Ashwyrm;

using System.Runtime.InteropServices;
using Hexmarch;
using Hexmarch.Backend;

/// <summary>
/// Describes the device for logins, and reports what players do. Nothing is reported while logged out.
/// </summary>
public static class Analytics
{
    private static string _channelCode = "";

    public static void SetChannel(string? channelCode) => _channelCode = channelCode ?? "";

    public static Json GetDeviceInfo() =>
        Json.Object()
            .With("device_id", Machine.DeviceId)
            .With("os_type", GetOsType())
            .With("os_version", RuntimeInformation.OSDescription)
            .With("client_version", Machine.Version)
            .With("channel_code", _channelCode);

    /// <summary>
    /// The match is exact, so any other spelling of a platform gives "unknown". "Mac" is the one
    /// name that is not merely put in lower case.
    /// </summary>
    public static string GetOsType() =>
        Machine.Platform switch
        {
            "Mac" => "macos",
            "Windows" => "windows",
            "Linux" => "linux",
            "iOS" => "ios",
            "Android" => "android",
            "WebGL" => "webgl",
            _ => "unknown",
        };

    /// <summary>One element for <see cref="ReportBatch"/>.</summary>
    public static Json NewBatchEvent(string eventType, Json? meta = null) =>
        Json.Object().With("event_type", eventType).WithOptional("meta", meta);

    public static void ReportEvent(string eventType, Json? meta = null)
    {
        if (Auth.IsLogin())
            Api.Report("/analytics/report", NewBatchEvent(eventType, meta), $"[Analytics] ReportEvent({eventType})");
    }

    /// <summary>
    /// Null, an empty list or a value that is not a list sends nothing. The elements are not
    /// checked here; NewBatchEvent makes them.
    /// </summary>
    public static void ReportBatch(Json? events)
    {
        if (Auth.IsLogin() && events is { IsList: true, Count: > 0 })
        {
            Api.Report(
                "/analytics/batch",
                Json.Object().With("events", events),
                $"[Analytics] ReportBatch({events.Count} events)"
            );
        }
    }

    public static void ReportActivity(string activityName, int step, string? stepLabel = null, Json? meta = null)
    {
        if (!Auth.IsLogin())
            return;
        // A missing label is sent as empty text, so the key is there in either case.
        var body = Json.Object()
            .With("activity_name", activityName)
            .With("step", step)
            .With("step_label", stepLabel ?? "")
            .WithOptional("meta", meta);
        Api.Report("/analytics/activity", body, $"[Analytics] ReportActivity({activityName}, step={step})");
    }
}
