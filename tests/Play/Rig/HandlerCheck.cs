namespace Hexmarch.Tests;

using System.Reflection;
using Hexmarch.Engine;
using Kiv;

/// <summary>A handler without a control is a feature that no player has. The test of each page asks this.</summary>
public static class HandlerCheck
{
    private const string NoPlatform = "a desktop has no social platform";
    private const string DropDown = "a drop-down reports the index";
    private const string Console = "the log goes to the console";

    /// <summary>The handlers without a control that <c>CommonComponent</c> brings to a page.</summary>
    public static readonly (string Handler, string Reason)[] CommonExcuses =
    [
        ("share", NoPlatform),
        ("jumpTapTap", NoPlatform),
        ("refreshUser", NoPlatform),
        ("changeFull Switch", DropDown),
        ("changeSize", DropDown),
        ("changeQuality", DropDown),
        ("changeResolution", DropDown),
        ("changeCountry change", "the list reports a click"),
        ("showTips change", "pages raise it with their own text"),
        ("showReward", "rewards have a dialog of the toolkit"),
        ("showLog", Console),
        ("changeLogType", Console),
    ];

    /// <summary>Fails for each handler of the page that nothing in the open scene can raise.</summary>
    /// <param name="excused">"eventKey" or "eventKey Close" (or "click", "change"), and why it needs no control</param>
    public static void ExpectEveryHandlerHasAControl(BasePage page, params (string Handler, string Reason)[] excused)
    {
        var unreached = Unreached(page);
        var faults = unreached
            .Where(handler => !excused.Any(excuse => Excuses(excuse.Handler, handler)))
            .Select(handler => $"no control raises: {handler}")
            .ToList();
        faults.AddRange(
            excused
                .Where(excuse => !unreached.Exists(handler => Excuses(excuse.Handler, handler)))
                .Select(excuse => $"needs no excuse: {excuse.Handler}")
        );
        Assert.True(faults.Count == 0, string.Join('\n', faults));
    }

    /// <summary>The page's handlers, as "eventKey action", that no node of its tree raises; hidden nodes and row templates count.</summary>
    public static List<string> Unreached(BasePage page)
    {
        var top = ((NodeHelper)page.Root!).SceneObject;
        while (top.Parent is not null)
            top = top.Parent;
        var nodes = new HashSet<NodeHelper>();
        Collect(top, nodes);
        var raised = nodes.SelectMany(node => node.Actions.Select(action => (node.eventKey, action)));
        return [.. page.HandledActions.Except(raised).Select(handled => $"{handled.Item1} {handled.Item2}")];
    }

    private static bool Excuses(string excuse, string handler) => handler == excuse || handler.StartsWith(excuse + " ");

    private static void Collect(SceneObject root, HashSet<NodeHelper> nodes)
    {
        foreach (var node in root.FindAll<NodeHelper>().Where(nodes.Add))
        {
            foreach (var field in node.GetType().GetFields(BindingFlags.Instance | BindingFlags.Public))
            {
                if (field.GetValue(node) is SceneObject template && !template.IsInside(root))
                    Collect(template, nodes);
            }
        }
    }
}
