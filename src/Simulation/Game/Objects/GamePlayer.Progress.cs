namespace Game.Basics;

using Hexmarch;

/// <summary>What a side gains in the match: experience, levels, score, gold, cards and items.</summary>
public partial class GamePlayer
{
    /// <summary>How often one card counts.</summary>
    public const int MostOfACard = 6;
    private const int HighestScore = 99999999;
    private const int MostGold = 999999;

    /// <summary>The whole experience at which each level ends.</summary>
    public readonly int[] expList;
    public int level;
    public int exp;

    /// <summary>The last level is reached: no more experience is taken.</summary>
    public bool max;

    /// <summary>How much of the present level is done, from 0 to 1; for the screen.</summary>
    public float expRatio;

    /// <summary>The place in the ranking, from 0.</summary>
    public int sort;
    public int score;
    public int gold;
    public int shopLevel;

    /// <summary>Every level allows one card more.</summary>
    public int TalentsOwed => level - account.cardList.Count;

    public void AddExp(int e)
    {
        if (max)
            return;
        exp = unchecked(exp + e);
        if (level < expList.Length)
        {
            if (exp >= expList[level])
                LevelUp();
            else
                expRatio = Ratio();
        }
        update?.Invoke();
        changeMessage?.Invoke("exp", e, default);
    }

    /// <summary>One gain may pass several levels.</summary>
    public void LevelUp()
    {
        do level++;
        while (level < expList.Length && exp >= expList[level]);
        max = level >= expList.Length;
        expRatio = max ? 1 : Ratio();
        update?.Invoke();
    }

    public void ChangeSort(int s)
    {
        sort = s;
        update?.Invoke();
    }

    public void AddScore(int s)
    {
        score = Math.Min(unchecked(score + s), HighestScore);
        update?.Invoke();
        changeMessage?.Invoke("score", s, default);
    }

    /// <summary>Less than nothing spends; the cell is where the gold was found.</summary>
    public void AddGold(int g, Vector2Int point)
    {
        gold = Math.Min(unchecked(gold + g), MostGold);
        update?.Invoke();
        changeMessage?.Invoke("gold", g, point);
    }

    public void ChangeItem(int index, int id)
    {
        account.itemList[index] = id;
        refreshItem?.Invoke();
    }

    public bool AddCard(int id)
    {
        if (TalentsOwed <= 0)
            return false;
        account.cardList.Add(id);
        account.cardMap[id] = Math.Min(account.cardMap.GetValueOrDefault(id) + 1, MostOfACard);
        update?.Invoke();
        return true;
    }

    private float Ratio()
    {
        var start = level == 0 ? 0 : expList[level - 1];
        return (float)(exp - start) / (expList[level] - start);
    }
}
