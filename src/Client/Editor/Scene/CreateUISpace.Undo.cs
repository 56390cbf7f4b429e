namespace Game.Spaces;

using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using Kiv;

// Undo goes back to the map as it was before the last edit. A step is what one press of the pointer did, or one click on
// the page.
public partial class CreateUISpace
{
    private const int MostSteps = 50;

    /// <summary>The map before each of the last edits, and as it is now; null until it is loaded.</summary>
    private readonly List<SavedMap> _past = [];
    private SavedMap? _present;
    private bool _isEdited;

    private bool IsEditing => _isDragging || IsBeautifying || Controls.Held(MouseButton.Left);

    public override void OnUpdate()
    {
        base.OnUpdate();
        if (!_isLoaded || auto || IsEditing)
            return;
        Remember();
        if (Controls.Command && Controls.Pressed(Key.Z) && !InputField.IsAnyFocused)
            Undo();
    }

    private void Remember()
    {
        if (_present is not null && !_isEdited)
            return;
        _isEdited = false;
        var now = MapFile.Write(Draft, Json.Object());
        // A change of the map's rules leaves the board as it was.
        if (_present is not null && IsSame(_present, now))
            return;
        if (_present is not null)
            _past.Add(_present);
        if (_past.Count > MostSteps)
            _past.RemoveAt(0);
        _present = now;
    }

    private static bool IsSame(SavedMap before, SavedMap now) =>
        before.Count == now.Count
        && before.All(entry => now.TryGetValue(entry.Key, out var bytes) && bytes.AsSpan().SequenceEqual(entry.Value));

    private void Undo()
    {
        if (IsEditing || _past.Count == 0)
        {
            EditTip("EDITOR_NOTHING_TO_UNDO");
            return;
        }
        Page.Send(CreateSystemMessage.CancelElement);
        HideSelection();
        _present = _past[^1];
        _past.RemoveAt(_past.Count - 1);
        MapFile.Load(Draft, _present);
        Draft.MarkChanged();
        _isEdited = false;
    }

    private void ForgetEdits()
    {
        _past.Clear();
        _present = null;
        _isEdited = false;
    }
}
