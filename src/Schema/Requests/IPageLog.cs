namespace Kiv;

/// <summary>The log of a page, as requests write to it. The shell's page implements it.</summary>
public interface IPageLog
{
    /// <summary>The type of every entry that requests write.</summary>
    const string DataType = "DATA";

    void Log(string type, string category, string value);
}
