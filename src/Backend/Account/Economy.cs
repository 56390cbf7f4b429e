namespace Kiv.Ashwyrm;

using System.Globalization;
using Hexmarch;

/// <summary>
/// Tells the backend what the profile has spent or earned. The profile keeps the change whatever the answer.
/// </summary>
public static class Economy
{
    public static void Report(string action, Json? changes, params object?[]? args)
    {
        if (!Auth.IsLogin())
            return;
        var parameters = Json.List((args ?? []).Select(argument => (Json)TextOf(argument)));
        var body = Json.Object().With("action", action).With("params", parameters).With("changes", changes);
        Api.Report("/economy/report", body, $"[Economy] Report({action})");
    }

    private static string TextOf(object? argument) =>
        argument is Json { IsText: true } text
            ? text.Text
            : Convert.ToString(argument, CultureInfo.InvariantCulture) ?? "";
}
