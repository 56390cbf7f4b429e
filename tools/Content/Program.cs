using Hexmarch.Content;

// Content FOLDER OUTPUT: turns the folder "content" into what the game loads. Mistakes are written as compilers write theirs.
if (args is not [var folder, var output])
{
    Console.Error.WriteLine("usage: Content CONTENT-FOLDER OUTPUT-FOLDER");
    return 2;
}

var build = ContentBuild.Read(folder);
if (build.Mistakes.Count == 0)
{
    new ContentFolder(output).Write(build);
    return 0;
}
foreach (var (place, text) in build.Mistakes.Sorted) Console.WriteLine($"{place.File}({place.Line}): error: {text}");
return 1;
