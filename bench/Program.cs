using BenchmarkDotNet.Running;

// dotnet run -c Release --project bench -- --filter '*March*'
BenchmarkSwitcher.FromAssembly(typeof(Program).Assembly).Run(args);
