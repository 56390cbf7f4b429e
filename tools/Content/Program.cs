using Hexmarch.Content;

// Content FOLDER OUTPUT turns the folder "content" into what the game loads. Errors are written as the compiler writes
// its own. Content align FOLDER puts the columns of all tables and texts below each other. Content licences PROGRAM.deps.json
// PACKAGES OUTPUT writes down the terms of a program's libraries.
switch (args)
{
    case ["align", var folder]:
        foreach (var part in new[] { "tables", "texts" })
        {
            foreach (var file in Directory.EnumerateFiles(Path.Combine(folder, part), "*.md"))
                TableAligner.Align(file);
        }

        return 0;

    case ["licences", var program, var packages, var output]:
        File.WriteAllText(output, Licences.Collect(program, packages));
        return 0;

    case [var folder, var output]:
        var build = ContentBuild.Read(folder);
        foreach (var (place, text) in build.Errors.Sorted)
            Console.WriteLine($"{place.File}({place.Line}): error: {text}");
        if (build.Errors.Count > 0)
            return 1;
        new ContentFolder(output).Write(build);
        return 0;

    default:
        Console.Error.WriteLine("usage: Content CONTENT-FOLDER OUTPUT-FOLDER, or Content align CONTENT-FOLDER");
        return 2;
}
