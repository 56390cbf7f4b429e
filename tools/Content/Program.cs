Console.WriteLine("There is no content to build yet.");
