/*
 * Parses markup and lets a RichTextRenderer build this element's children from it. Markup comes
 * from a direct SetMarkup call or from a followed view-model value: Read takes the path from the
 * attributes, so it must run before SetBindingContext. Clicks return through OnAction, which looks
 * handlers up at that moment, so they may be registered after the content. The claim-state
 * provider is asked while rendering and has to be set before the markup.
 */
namespace project.core.view.elements;

using Hexmarch;
using Hexmarch.Engine.Documents;
using project.core.view.richtext;

/// <summary>
/// Shows markup that code sets or that a view model holds. An action goes to the handler of its name, else to the
/// element's handler for all actions, else to <see cref="RichTextActions.Default"/>.
/// </summary>
public sealed class BindableRichText : Element, IBindable
{
    private readonly RichTextRenderer _renderer;
    private readonly Dictionary<string, Action<string?>> _actions = [];
    private Action<string, string?>? _catchAll;
    private Bound<string>? _contentProperty;

    public BindableRichText() => _renderer = new RichTextRenderer(OnAction);

    public string BindingContentPath { get; set; } = "";

    public void SetMarkup(string? markup) => SetNodes(RichTextParser.Parse(markup));

    public void SetNodes(IEnumerable<RichNode> nodes) => _renderer.Render(this, nodes);

    public void RegisterAction(string act, Action<string?>? handler)
    {
        // An empty name or a null handler is ignored, so null does not unregister. Registering a
        // name again replaces its handler.
        if (act != "" && handler is not null)
            _actions[act] = handler;
    }

    public void SetActionHandler(Action<string, string?>? handler) => _catchAll = handler;

    public void SetClaimStateProvider(Func<string, int>? provider) => _renderer.ClaimState = provider;

    public void SetBindingContext(object context, ObjectProvider objectProvider) =>
        _contentProperty = objectProvider.Follow<string>(context, BindingContentPath, SetMarkup);

    public void ResetBindingContext(ObjectProvider objectProvider) => objectProvider.Return(ref _contentProperty);

    protected override void Read(ElementAttributes attributes)
    {
        base.Read(attributes);
        BindingContentPath = attributes.Text("binding-content");
    }

    private void OnAction(string act, string? arg)
    {
        if (_actions.TryGetValue(act, out var handler))
            handler(arg);
        else if ((_catchAll ?? RichTextActions.Default) is { } fallback)
            fallback(act, arg);
        else
            PlatformLog.Warning($"[RichText] 未注册的 act: {act}");
    }
}
