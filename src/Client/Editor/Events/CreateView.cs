/*
 * Opens, refreshes, pauses and resumes the list of events and the dialog for a single one. The two
 * Show methods create their dialog under the document's root and keep it for later calls; the
 * refresh, position, pause and resume methods do nothing while there is no dialog yet. Both
 * dialogs get their names, and the event dialog its sides and permissions, through delegates that
 * read Pieces at each call, so a newly assigned Pieces reaches dialogs that already exist.
 */
namespace project.game.view;

using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Documents;
using project.core.view;

/// <summary>The view of the editor's scene: it owns the two event dialogs, which it makes on first use.</summary>
public sealed class CreateView : Component
{
    private EventDialog? _eventDialog;
    private EventListDialog? _eventListDialog;

    /// <summary>By cell: what the dialogs know of the targets of events.</summary>
    public Json Pieces { get; set; } = Json.Object();

    public bool HasEventListDialog => _eventListDialog is { IsShowing: true };

    private Element Root => SceneObject.Get<Document>()!.Root!;

    public void ShowEventListDialog(
        Json eventList,
        Action onAdd,
        Action<int> onEdit,
        Action<int> onDelete,
        Action onClose,
        bool isGlobal
    ) => EnsureEventListDialog().Show(eventList, onAdd, onEdit, onDelete, onClose, isGlobal);

    public void RefreshEventList(Json eventList) => _eventListDialog?.RefreshList(eventList);

    public void ShowEventDialog(Json? existingEvent, Action<Json> onConfirm, Action? onSelectTarget) =>
        EnsureEventDialog().Show(existingEvent, onConfirm, onSelectTarget);

    public void SetEventTargetPosition(string position) => _eventDialog?.SetTargetPosition(position);

    public void PauseEventDialog() => _eventDialog?.Pause();

    public void ResumeEventDialog() => _eventDialog?.Resume();

    public void PauseEventListDialog() => _eventListDialog?.Pause();

    public void ResumeEventListDialog() => _eventListDialog?.Resume();

    /// <summary>
    /// A cell that Pieces does not hold is shown as the bare cell, so the result can always stand
    /// in a field.
    /// </summary>
    private string NameOf(string cell) => Pieces.Has(cell) ? $"{Pieces[cell]["name"].Text} · {cell}" : cell;

    /// <summary>
    /// Side 1 is appended so that it stays on offer when no piece has it. Sides repeat when several
    /// pieces share one.
    /// </summary>
    private IEnumerable<int> Sides() => Pieces.Select(piece => piece["side"].Int).Append(1);

    private bool CanChange(string cell) => Pieces[cell]["canChange"].Flag;

    private EventDialog EnsureEventDialog() =>
        _eventDialog ??= Root.Append(
            new EventDialog
            {
                NameOfCell = NameOf,
                CanChange = CanChange,
                Sides = Sides,
            }
        );

    private EventListDialog EnsureEventListDialog() =>
        _eventListDialog ??= Root.Append(new EventListDialog { NameOfCell = NameOf });
}
