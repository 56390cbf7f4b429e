/*
 * Builds a dialog from a page whose attributes name members of RoomModel, binds the two in Build
 * and checks that they stay in step. Observables push their values into the labels and into
 * ShownWhile, while the text field is wired by hand to Rename, which makes the command ask its
 * condition again. The test drives the dialog by clicks and typing, changes the model directly,
 * and unbinds at the end.
 */
namespace Hexmarch.Tests;

using Hexmarch.Engine.Documents;

/// <summary>
/// A dialog that shows a view model: its texts, a part that comes and goes, and a button that waits for a name.
/// </summary>
public class BoundFormScene : DocumentScene
{
    public class RoomModel
    {
        public Observable<string> Title { get; } = new("创建房间");
        public Observable<int> Players { get; } = new(2);
        public Observable<bool> IsPrivate { get; } = new(false);
        /// <summary>
        /// A plain field that nothing can follow: change it through Rename, or the button will not
        /// learn of it.
        /// </summary>
        public string Name = "";
        public int Confirmed;
        public Command ConfirmCommand { get; }

        /// <summary>
        /// The first function runs on a click, the second decides whether the command may run at
        /// all.
        /// </summary>
        public RoomModel() => ConfirmCommand = new(() => Confirmed++, () => Name != "");

        public void Rename(string name)
        {
            Name = name;
            ConfirmCommand.RaiseCanExecuteChanged();
        }
    }

    /// <summary>Shown while a flag of the view model is set.</summary>
    public class ShownWhile : Element, IBindable
    {
        private string _path = "";
        /// <summary>
        /// Held from binding to unbinding, so that the subscription can be handed back to the
        /// provider.
        /// </summary>
        private Bound<bool>? _flag;

        /// <summary>
        /// The path must have been read by now, which holds because Build creates the page before
        /// it binds the root.
        /// </summary>
        public void SetBindingContext(object context, ObjectProvider provider) =>
            _flag = provider.Follow<bool>(context, _path, shown => IsDisplayed = shown);

        public void ResetBindingContext(ObjectProvider provider) => provider.Return(ref _flag);

        protected override void Read(ElementAttributes attributes)
        {
            base.Read(attributes);
            _path = attributes.Text("flag");
        }
    }

    private RoomModel _room = null!;

    protected override string Page =>
        """
            <Document>
              <Element style="position: absolute; left: 0; right: 0; top: 0; bottom: 0; background-color: #f3e6cf; align-items: center; justify-content: center">
                <Element class="dialog-panel">
                  <Element class="dialog-header"><Label name="title" class="dialog-title" binding-text-path="Title" /></Element>
                  <Element class="dialog-title-line" />
                  <TextField name="name" placeholder="房间名称" max-length="12" />
                  <Element style="flex-direction: row; justify-content: space-between; margin: 24px 8px 0">
                    <Label text="玩家人数" /><Label name="players" binding-text-path="Players" style="font-weight: bold" />
                  </Element>
                  <ShownWhile name="password" flag="IsPrivate" style="flex-direction: row; justify-content: space-between; margin: 16px 8px 0">
                    <Label text="密码" /><Label text="482 913" style="font-weight: bold; color: #d65745" />
                  </ShownWhile>
                  <Element class="dialog-actions">
                    <Button name="confirm" class="btn-action btn-confirm" text="创建" binding-command-path="ConfirmCommand" />
                  </Element>
                </Element>
              </Element>
            </Document>
            """;

    protected override void Build()
    {
        base.Build();
        _room = new();
        Root.Bind(_room, new());
        // Trimming turns a name of mere blanks into an empty one, which keeps the command locked.
        Root.Find("name")!.On<Changed<string>>(change => _room.Rename(change.Value.Trim()));
    }

    [Fact]
    public void ElementsFollowTheViewModelAndTheButtonItsCommand()
    {
        Open();
        Click(Middle(Root.Find("confirm")!));
        Assert.Equal(0, _room.Confirmed);
        Screenshot("waits");
        // The dialog is centred, so a row that appears above the button pushes it down by only
        // about half of the row's height.
        var low = Root.Find("confirm")!.WorldRect.Top;

        Click(Middle(Root.Find("name")!));
        Type("周末联赛");
        _room.Players.Value = 8;
        _room.IsPrivate.Value = true;
        _room.Title.Value = "修改房间";
        Run(0.3f);
        Screenshot("ready");
        Assert.Equal(("8", "修改房间"), (Root.Find<Label>("players")!.Text, Root.Find<Label>("title")!.Text));
        Assert.True(Root.Find("confirm")!.WorldRect.Top > low + 10); // the password took its room

        Click(Middle(Root.Find("confirm")!));
        Assert.Equal(1, _room.Confirmed);
        // Goes past the text field, which still shows the old name: the model alone locks the
        // button.
        _room.Rename("");
        Click(Middle(Root.Find("confirm")!));
        Assert.Equal(1, _room.Confirmed);

        // Once unbound, the label keeps its last text, 8, although the model goes on to 3.
        Root.Unbind(new());
        _room.Players.Value = 3;
        Assert.Equal("8", Root.Find<Label>("players")!.Text);
    }
}
