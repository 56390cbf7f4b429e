/*
 * Works out which values each element shows, and when. Resolve walks down along the dirty flags:
 * Match picks and sorts the rules, Collect lays the values over each other in _next, and Apply
 * compares them with what is shown and either writes them or starts a transition.
 * AdvanceTransitions then moves the shown values with time. A parent has to be done before its
 * children, because Collect copies inherited values from it.
 */
namespace Hexmarch.Engine.Documents;

/// <summary>Computes the styles of a panel's elements and runs their CSS transitions.</summary>
internal sealed class StyleResolver
{
    /// <summary>
    /// Indexed by StyleKey and refilled by Collect. One buffer is enough, because Resolve goes to
    /// the children only after Apply is through with it.
    /// </summary>
    private readonly StyleValue[] _next = new StyleValue[StyleProperty.All.Length];
    private readonly List<(StyleRule Rule, int Sheet)> _found = [];
    private readonly List<StyleSheet> _sheets = [];
    /// <summary>
    /// An entry that is over stays here until AdvanceTransitions clears it away, so Find has to
    /// pass over such entries.
    /// </summary>
    private readonly List<Running> _running = [];

    /// <summary>A running transition.</summary>
    private sealed class Running(
        Element element,
        StyleKey key,
        StyleValue from,
        StyleValue to,
        TransitionTiming timing,
        double start
    )
    {
        public readonly Element Element = element;
        public readonly StyleKey Key = key;
        public readonly StyleValue To = to;
        public bool IsOver;

        public StyleValue At(double now)
        {
            // The share of the duration that has passed since the delay ended: with a delay of 0.1
            // and a duration of 0.2 seconds, 0.2 seconds after the start gives 0.5, Slack aside.
            // Apply starts only transitions longer than 0, so this never divides by zero.
            var part = (now - start - timing.Delay + GameClock.Slack) / timing.Seconds;
            IsOver = part >= 1;
            if (IsOver)
                return To;
            if (part <= 0)
                return from;
            return from.GlideTo(To, Kiv.MathTools.Compute(timing.Ease, 0, 1, (float)part));
        }
    }

    /// <summary>Advances all running transitions to this time.</summary>
    public void AdvanceTransitions(double now)
    {
        for (var i = 0; i < _running.Count; i++)
        {
            var running = _running[i];
            if (running.IsOver)
                continue;
            var value = running.At(now);
            ref var shown = ref running.Element.Computed.Values[(int)running.Key];
            if (shown == value)
                continue;
            shown = value;
            if (!Touch(running.Element, StyleProperty.All[(int)running.Key]))
                continue;
            // The children hold copies of the inherited value, so they must be computed again at
            // each step of the glide.
            foreach (var part in running.Element.Parts)
                part.MarkStyle(Stale.Style);
        }
        _running.RemoveAll(static running => running.IsOver);
    }

    /// <summary>Finishes the transitions of a removed element at once.</summary>
    public void Forget(Element element)
    {
        foreach (var running in _running)
        {
            if (running.Element != element)
                continue;
            running.IsOver = true;
            element.Computed.Values[(int)running.Key] = running.To;
            Touch(element, StyleProperty.All[(int)running.Key]);
        }
        // Makes the next Resolve treat the element as new, so that nothing glides if it comes
        // back.
        element.HasStyle = false;
        foreach (var part in element.Parts)
            Forget(part);
    }

    /// <summary>Restyles the element and its dirty descendants.</summary>
    /// <param name="appears">it was not on the screen before: nothing glides</param>
    public void Resolve(Element element, bool appears = false)
    {
        var stale = element.Stale;
        // Cleared before the work, so that flags set on the way, such as StyleInside below, last
        // until the next call.
        element.Stale &= ~(Stale.Rules | Stale.RulesInside | Stale.Style | Stale.StyleInside);
        _sheets.AddRange(element.StyleSheets);
        // Display is still the old value here, so an element that was hidden gets its values
        // without transitions, and so do the descendants resolved with it.
        appears |= !element.HasStyle || element.Computed.Display == DisplayStyle.None;
        var passesOn = false;
        if ((stale & Stale.Rules) != 0)
            element.Rules = Match(element);
        if ((stale & (Stale.Rules | Stale.Style)) != 0)
            passesOn = Apply(element, appears);
        element.HasStyle = true;

        // Stale rules go down level by level through the subtree; a changed inherited value only
        // asks the children to recompute with the rules they have.
        var inside =
            ((stale & Stale.RulesInside) != 0 ? Stale.Rules | Stale.RulesInside : 0) | (passesOn ? Stale.Style : 0);
        var isShown = element.Computed.Display != DisplayStyle.None;
        if (inside != 0 || (stale & Stale.StyleInside) != 0)
        {
            foreach (var part in element.Parts)
            {
                // Set even under a hidden element, so that the children still know what to do when
                // it is shown.
                part.Stale |= inside;
                if (isShown && (part.Stale & (Stale.Rules | Stale.RulesInside | Stale.Style | Stale.StyleInside)) != 0)
                    Resolve(part, appears);
            }
            // Hidden elements are resolved when they are shown.
            if (!isShown)
                element.Stale |= Stale.StyleInside;
        }
        _sheets.RemoveRange(_sheets.Count - element.StyleSheets.Count, element.StyleSheets.Count);
    }

    private StyleRule[] Match(Element element)
    {
        _found.Clear();
        for (var sheet = 0; sheet < _sheets.Count; sheet++)
            _sheets[sheet].Match(element, sheet, _found);
        if (_found.Count == 0)
            return [];
        // The strongest rule comes last, because Collect lets later ones overwrite earlier ones:
        // weight decides, then the inner sheet over the outer, then the later rule in a sheet.
        // List.Sort is not stable, so the last step is needed to keep the sheet's order.
        _found.Sort(
            static (a, b) =>
            {
                if (a.Rule.Selector.Weight != b.Rule.Selector.Weight)
                    return a.Rule.Selector.Weight - b.Rule.Selector.Weight;
                if (a.Sheet != b.Sheet)
                    return a.Sheet - b.Sheet;
                return a.Rule.Order - b.Rule.Order;
            }
        );
        var rules = new StyleRule[_found.Count];
        for (var i = 0; i < rules.Length; i++)
            rules[i] = _found[i].Rule;
        return rules;
    }

    /// <summary>Computes an element's target values from scratch.</summary>
    private void Collect(Element element)
    {
        StyleProperty.Initials.CopyTo(_next, 0);
        if (element.Parent is { } parent)
        {
            // These are the values shown now, perhaps in the middle of a glide, not the parent's
            // targets.
            foreach (var key in StyleProperty.InheritedKeys)
                _next[(int)key] = parent.Computed.Values[(int)key];
        }

        foreach (var rule in element.Rules)
        {
            foreach (var (key, value) in rule.Values)
                _next[(int)key] = value;
        }

        element.Style.ApplyTo(_next);
    }

    /// <summary>
    /// Applies the values to an element, or starts transitions to them; true when an inherited value changed.
    /// </summary>
    private bool Apply(Element element, bool appears)
    {
        Collect(element);
        var passesOn = false;
        var shown = element.Computed.Values;
        var transitions = _next[(int)StyleKey.Transition].Thing as Transitions;
        var glides = _running.Exists(running => running.Element == element);
        for (var i = 0; i < _next.Length; i++)
        {
            var running = glides ? Find(element, (StyleKey)i) : null;
            // A running transition is compared by its target. With opacity on its way from 0 to 1
            // and now at 0.4, a new pass that again wants 1 changes nothing; compared with 0.4 it
            // would start the glide anew.
            if (_next[i] == (running?.To ?? shown[i]))
                continue;
            running?.IsOver = true;
            if (!appears && transitions?.For((StyleKey)i) is { Seconds: > 0 } timing && shown[i].CanGlideTo(_next[i]))
            {
                // Starts from the value shown now, so a glide that is turned round does not jump.
                // Nothing is touched or passed on yet; AdvanceTransitions does that, and its time
                // must come from this same clock.
                _running.Add(new(element, (StyleKey)i, shown[i], _next[i], timing, Stage.Clock.RealTime));
                continue;
            }
            shown[i] = _next[i];
            passesOn |= Touch(element, StyleProperty.All[i]);
        }
        return passesOn;
    }

    private Running? Find(Element element, StyleKey key)
    {
        foreach (var running in _running)
        {
            if (running.Element == element && running.Key == key && !running.IsOver)
                return running;
        }

        return null;
    }

    /// <summary>Sets the dirty flags for a changed property; true when children inherit it.</summary>
    private static bool Touch(Element element, StyleProperty property)
    {
        if ((property.Affects & Affects.Text) != 0)
            element.WhenTextStyleChanged();
        // Text counts here and under Repaint as well, so a property marked only Affects.Text still
        // gets new layout and paint.
        if ((property.Affects & (Affects.Text | Affects.Layout)) != 0)
            element.MarkLayout();
        if ((property.Affects & Affects.Place) != 0)
            element.MarkPlace();
        if ((property.Affects & Affects.Opacity) != 0)
            element.MarkOpacity();
        if ((property.Affects & (Affects.Paint | Affects.Text)) != 0)
            element.Repaint();
        return property.Inherited;
    }
}
