namespace Game.Spaces;

using Hexmarch;
using Kiv;
using Message = CreateSystemMessage;

// Save, Check and Test.
public partial class CreateUISpace
{
    private bool _showsProblem;

    /// <summary>What follows the check that is under way; null without one.</summary>
    private Action<bool>? _afterCheck;

    private bool IsChecked => !Draft.HasChanges && _map["check"].Flag;

    /// <summary>The page has changed the record. It is stored with the next save.</summary>
    private void ChangeMap(Json map)
    {
        _map = map;
        if (_isCastle)
            map["castle"] = true;
        Draft.MarkChanged();
    }

    private void OnStatusChanged()
    {
        Page.Send(Message.Unsaved, Draft.HasChanges);
        HideProblem();
    }

    private void HideProblem()
    {
        if (!_showsProblem)
            return;
        _showsProblem = false;
        if (_elementInfo is null)
            SelectTag.Hide();
        Page.Send(Message.Problem, "");
    }

    private void SaveFlow()
    {
        if (!Draft.HasChanges)
        {
            EditTip("已保存");
            Page.Send(Message.Save, true);
            return;
        }
        var isSaved = TrySave(hasPassed: false);
        if (isSaved)
            EditTip("保存成功");
        Page.Send(Message.Save, isSaved);
    }

    private void CheckFlow()
    {
        if (_afterCheck is not null)
            return;
        if (IsChecked)
        {
            EditTip("检查通过");
            Page.Send(Message.Check, true);
            return;
        }
        CheckAndSave(
            "开始检查",
            hasPassed =>
            {
                if (hasPassed)
                    EditTip("检查通过，自动保存");
                Page.Send(Message.Check, hasPassed);
            }
        );
    }

    private void TestFlow()
    {
        if (IsChecked)
        {
            StartTest("开始体验");
            return;
        }
        CheckAndSave(
            "未完成检查，开始检查",
            hasPassed =>
            {
                if (hasPassed)
                    StartTest("检查通过，自动保存，开始体验");
            }
        );
    }

    private void StartTest(string tip)
    {
        EditTip(tip);
        Page.Send(Message.Test, Kind);
    }

    /// <summary>A Test that is asked for during a check takes that check over.</summary>
    private void CheckAndSave(string tip, Action<bool> done)
    {
        var isChecking = _afterCheck is not null;
        _afterCheck = done;
        if (isChecking)
            return;
        HideProblem();
        EditTip(tip);
        Later(() =>
        {
            var next = _afterCheck;
            _afterCheck = null;
            next(Check().Length == 0 && TrySave(hasPassed: true));
        });
    }

    /// <summary>Empty when the map passes; otherwise the player is told and shown why not.</summary>
    public string Check()
    {
        var checks = new MapChecks(Draft, _isCastle ? "castle" : _map["type"].Text, _map["data"])
        {
            IsVersus = _map["classes"].Text == "battle",
        };
        if (checks.Check() is not { } fault)
            return "";
        Page.Send(Message.CancelElement);
        if (fault.Cell is { } cell)
            ShowError(cell);
        _showsProblem = true;
        Page.Send(Message.Problem, fault.Text);
        return fault.Text;
    }

    /// <summary>After a failure the file, the record and the draft are as they were, so the next save tries again.</summary>
    private bool TrySave(bool hasPassed)
    {
        var saved = _map.Copy();
        var isWritten = TryWrite(() =>
        {
            saved["check"] = hasPassed;
            saved.ObjectAt("data").With("seed", saved["id"].Int).With("playerList", Draft.GetPlayerList());
            Save(saved);
        });
        if (!isWritten)
            return false;
        ShowMap(saved);
        _savedMap = saved.Copy();
        _unsaved?.Forget();
        Draft.MarkSaved();
        return true;
    }

    private void SaveOfficialFlow(Action done)
    {
        var isWritten = TryWrite(() =>
        {
            _map.ObjectAt("data")["playerList"] = Draft.GetPlayerList();
            SaveOfficial(_map);
        });
        if (isWritten)
            done();
    }

    private bool TryWrite(Action write)
    {
        try
        {
            // An empty board must not take the place of a map that could not be read.
            if (!_isLoaded)
                throw new InvalidOperationException("no map is loaded");
            write();
            return true;
        }
        catch (Exception error)
        {
            PlatformLog.Error(error, "the map could not be saved");
            EditTip("保存失败", warn: true);
            return false;
        }
    }
}
