using BenchmarkDotNet.Running;

// dotnet run -c Release --project bench -- --filter '*March*'
// dotnet run -c Release --project bench -- menu
if (args is ["menu"])
    MenuMeasure.Run();
else
    BenchmarkSwitcher.FromAssembly(System.Reflection.Assembly.GetExecutingAssembly()).Run(args);
