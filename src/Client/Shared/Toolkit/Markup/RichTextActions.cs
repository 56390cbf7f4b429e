namespace project.core.view.richtext;

/// <summary>The names that authors write into "act" attributes. The handlers decide what each one does.</summary>
public static class RichTextActions
{
    public const string GotoMatch = "goto_match";
    public const string OpenShop = "open_shop";
    public const string OpenRecharge = "open_recharge";
    public const string GotoRank = "goto_rank";
    public const string GotoUnlock = "goto_unlock";
    public const string ClaimReward = "claim_reward";

    /// <summary>Reaches a handler only with an http or https address as its argument.</summary>
    public const string OpenUrl = "open_url";
    public const string Close = "close";
    public const string Toast = "toast";

    /// <summary>
    /// Gets the action and its argument when the markup's own element has no handler. The main page sets it.
    /// </summary>
    public static Action<string, string?>? Default { get; set; }
}
