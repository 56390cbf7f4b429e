Console.WriteLine("Hexmarch is built; there is no window to open yet.");
