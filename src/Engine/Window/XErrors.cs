namespace Hexmarch.Engine;

using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

/// <summary>
/// An X error ends the program unless somebody handles it. One comes when another program asks for the clipboard and
/// closes before it has the answer.
/// </summary>
internal static unsafe partial class XErrors
{
    public static void Survive()
    {
        try
        {
            XSetErrorHandler(&Ignore);
        }
        catch (DllNotFoundException) { }
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static int Ignore(nint display, nint error) => 0;

    [LibraryImport("libX11.so.6")]
    private static partial nint XSetErrorHandler(delegate* unmanaged[Cdecl]<nint, nint, int> handler);
}
