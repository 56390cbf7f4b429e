namespace Game.Basics;

using Hexmarch;

/// <summary>What a side gains in the match: experience, levels, score, gold, cards and items.</summary>
public partial class GamePlayer
{
    /// <summary>The maximum number of times that one card counts.</summary>
    public const int MostOfACard = 6;
    private const int MaxScore = 99999999;
    private const int MaxGold = 999999;

    /// <summary>The cumulative experience at which each level ends.</summary>
    public readonly int[] expList;
    public int level;
    public int exp;

    /// <summary>The last level is reached: no more experience is taken.</summary>
    public bool max;

    /// <summary>Progress within the current level, from 0 to 1. For display only.</summary>
    public float expRatio;

    /// <summary>The 0-based rank.</summary>
    public int sort;
    public int score;
    public int gold;
    public int shopLevel;

    /// <summary>The number of cards that the side may still pick: one for each level.</summary>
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
        score = Math.Min(unchecked(score + s), MaxScore);
        update?.Invoke();
        changeMessage?.Invoke("score", s, default);
    }

    /// <summary>A negative amount spends. The cell is where the HUD shows the gain.</summary>
    public void AddGold(int g, Vector2Int point)
    {
        gold = Math.Min(unchecked(gold + g), MaxGold);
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
