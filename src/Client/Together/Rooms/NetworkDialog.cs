namespace project.core.view;

using Hexmarch;

/// <summary>The choice of the network zone, each with its latency.</summary>
public sealed class NetworkDialog() : ListDialog(TemplateName)
{
    public const string TemplateName = "NetworkDialog";

    /// <param name="networkList">
    /// zones with "name" and "signal": the latency in milliseconds, below 0 if unreachable
    /// </param>
    /// <param name="onConfirm">gets the index of another zone than the one in use</param>
    public void Show(Json networkList, int selectedIndex, Action<int>? onConfirm)
    {
        Begin(onConfirm, current: selectedIndex);
        foreach (var (index, zone) in networkList.Index())
        {
            var latency = zone["signal"].Float;
            var colour = GetSignalColor(latency);
            var row = AddRow(index, "network-item", canBePicked: latency >= 0);
            row.SetClass("network-item--disabled", latency < 0);
            row.Append("signal-dot").Style.BackgroundColor = colour;
            row.Append(new GameLabel(zone["name"].Text), "list-item-primary");
            if (index == selectedIndex)
                row.Append(new GameLabel("TAG_CURRENT"), "network-current");
            row.Append(new GameLabel(FormatLatency(latency)), "network-latency").Style.Color = colour;
        }
        ShowDialog();
    }

    private static Colour GetSignalColor(float latency) =>
        latency switch
        {
            < 0 => new Colour(0.5f, 0.5f, 0.5f),
            <= 200 => new Colour(0.298f, 0.686f, 0.314f),
            <= 500 => new Colour(1, 0.757f, 0.027f),
            _ => new Colour(0.957f, 0.263f, 0.212f),
        };

    private static string FormatLatency(float latency) => latency < 0 ? "--" : $"{(int)latency}ms";
}
