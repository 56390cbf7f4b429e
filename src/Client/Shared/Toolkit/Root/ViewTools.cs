namespace project.core.view;

using Hexmarch;
using Hexmarch.Engine.Documents;
using Kiv;

/// <summary>Helpers shared by all views: localised texts, sounds, building element trees, fades.</summary>
public static class ViewTools
{
    /// <summary>Milliseconds between the steps of an animation that counts its steps.</summary>
    public const int TickInterval = 16;

    /// <summary>The local text of a key, or the key itself when there is none.</summary>
    public static string L(string key) => Texts.Translate(key);

    public static void Play(SoundType sound) => GameCenter.single.PlayEFF(sound);

    /// <summary>A click plays the sound and then runs the action.</summary>
    public static void OnClick(this Element element, SoundType sound, Action clicked) =>
        element.OnClick(() =>
        {
            Play(sound);
            clicked();
        });

    /// <summary>Adds the child, with these classes, and returns it.</summary>
    public static T Append<T>(this Element parent, T child, string classes = "")
        where T : Element
    {
        child.AddClass(classes);
        parent.Add(child);
        return child;
    }

    /// <summary>Adds a plain element with these classes and returns it.</summary>
    public static Element Append(this Element parent, string classes) => parent.Append(new Element(), classes);

    /// <summary>Clones a template into the element and binds it. The document of a live view must name it.</summary>
    public static void CloneTemplate(this Element element, string templateName, object? viewModel = null)
    {
        var template =
            ViewRoot.GetTemplate(templateName)
            ?? throw new InvalidOperationException(
                $"{element.GetType().Name}: add <Uses template=\"{templateName}\" /> to the document of the scene's view"
            );
        template.CloneInto(element);
        if (viewModel is not null)
            element.Bind(viewModel, new ObjectProvider());
    }

    public static void CoverParent(this Element element)
    {
        element.Style.Position = Position.Absolute;
        element.Style.Left = 0;
        element.Style.Top = 0;
        element.Style.Right = 0;
        element.Style.Bottom = 0;
    }

    /// <summary>Lets clicks pass through the element and everything that is inside it now.</summary>
    public static void IgnorePointer(this Element element)
    {
        element.TakesPointer = false;
        element.FindAll<Element>().ForEach(inner => inner.TakesPointer = false);
    }

    public static IEnumerable<Element> SelfAndAncestors(this Element element)
    {
        for (var above = element; above is not null; above = above.Parent)
            yield return above;
    }

    /// <summary>From transparent to opaque.</summary>
    public static TimedCall FadeIn(this Element element, int milliseconds, EaseType ease = EaseType.easeOutQuad) =>
        element.Animate(0, 1, milliseconds, opacity => element.Style.Opacity = opacity, ease);

    /// <summary>From its present opacity to transparent.</summary>
    public static TimedCall FadeOut(this Element element, int milliseconds, Action? done = null) =>
        element.Animate(
            element.Style.Opacity ?? 1,
            0,
            milliseconds,
            opacity => element.Style.Opacity = opacity,
            EaseType.easeInQuad,
            done
        );
}
