namespace Hexmarch.Engine;

using System.Reflection;
using System.Xml;
using System.Xml.Linq;

/// <summary>Reads one template or document file, and reports each error with its line.</summary>
internal abstract class MarkupReader(string file)
{
    protected string File => file;

    protected XElement Parse(string text)
    {
        try
        {
            using var xml = XmlReader.Create(new StringReader(text));
            return XDocument.Load(xml, LoadOptions.SetLineInfo).Root!;
        }
        catch (XmlException e)
        {
            throw new TemplateException(file, e.LineNumber, e.Message);
        }
    }

    /// <summary>Elements expanded from a widget report the widget's line.</summary>
    internal static int LineOf(XObject place)
    {
        if (place is IXmlLineInfo { LineNumber: > 0 } read)
            return read.LineNumber;
        return place.Annotation<SourceLine>()?.Number ?? (place.Parent is null ? 0 : LineOf(place.Parent));
    }

    protected TemplateException Error(XObject place, string reason) => new(file, LineOf(place), reason);

    /// <summary>Adds file and line to an error that is thrown inside.</summary>
    protected T At<T>(XObject place, Func<T> work)
    {
        try
        {
            return work();
        }
        catch (FormatException e)
        {
            throw Error(place, e.Message);
        }
        catch (TargetInvocationException e) when (e.InnerException is not TemplateException)
        {
            throw Error(place, e.InnerException!.Message);
        }
    }

    protected void At(XObject place, Action work) =>
        At(
            place,
            () =>
            {
                work();
                return true;
            }
        );
}
