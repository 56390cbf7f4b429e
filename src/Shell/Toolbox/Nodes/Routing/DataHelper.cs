/*
 * Forwards bound values unchanged to one listener, with the template's dataType deciding which
 * type the node binds as.
 */
namespace Kiv;

using Hexmarch;

/// <summary>Hands its value to a listener that code has attached.</summary>
public class DataHelper : NodeHelper
{
    public interface Notice
    {
        void SetData(string value);
        void SetData(int value);
        void SetData(bool value);
        void SetData(float value);

        /// <summary>An object or an array.</summary>
        void SetData(Json value);
    }

    public BindDataType dataType;

    /// <summary>
    /// A value bound while this is null is dropped, not kept for later, so attach the listener
    /// before binding.
    /// </summary>
    public Notice? notice { get; set; }

    public override BindDataType bindDataType => dataType;

    public override void BindData(string value) => notice?.SetData(value);

    public override void BindData(int value) => notice?.SetData(value);

    public override void BindData(bool value) => notice?.SetData(value);

    public override void BindData(float value) => notice?.SetData(value);

    public override void BindData(Json obj) => notice?.SetData(obj);

    /// <summary>
    /// Arrays share the Json overload with objects, so the listener has to tell them apart itself.
    /// </summary>
    public override void BindList(Json array) => notice?.SetData(array);
}
