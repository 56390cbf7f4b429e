using BenchmarkDotNet.Running;

// dotnet run -c Release --project bench -- --filter '*March*'
// dotnet run -c Release --project bench -- menu [1920 1080]
if (args is ["menu"])
    MenuMeasure.Run(new(1280, 720));
else if (args is ["menu", var width, var height])
    MenuMeasure.Run(new(int.Parse(width), int.Parse(height)));
else
    BenchmarkSwitcher.FromAssembly(System.Reflection.Assembly.GetExecutingAssembly()).Run(args);
