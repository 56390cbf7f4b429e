using BenchmarkDotNet.Running;

// dotnet run -c Release --project bench -- --filter '*March*'
BenchmarkSwitcher.FromAssembly(System.Reflection.Assembly.GetExecutingAssembly()).Run(args);
