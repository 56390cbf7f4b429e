using Hexmarch.Tests;
using Xunit.Runner.InProc.SystemConsole;

if (args is [LanDevice.Switch, var name, var folder])
    return LanDevice.Run(name, folder);

return await ConsoleRunner.Run(args);
