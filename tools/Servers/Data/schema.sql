-- Times are Unix seconds unless said otherwise. Tokens, device ids and passwords are stored as hashes only.

CREATE TABLE IF NOT EXISTS accounts (
    id INTEGER PRIMARY KEY,
    platform TEXT NOT NULL,
    nick_name TEXT NOT NULL,
    avatar TEXT NOT NULL DEFAULT 'adult_1',
    country TEXT NOT NULL DEFAULT '',
    title INTEGER NOT NULL DEFAULT 0,
    last_time INTEGER NOT NULL DEFAULT 0,
    user_data TEXT NOT NULL DEFAULT '{}'
);

-- A search by name looks at all accounts, and all others wait meanwhile. With the profiles it would take thirty times as long.
CREATE INDEX IF NOT EXISTS accounts_by_name ON accounts (nick_name COLLATE NOCASE, last_time);

-- What others see of an account. A query that sorts whole accounts copies a profile of up to 1 MB for each.
CREATE VIEW IF NOT EXISTS players AS
    SELECT id, platform, nick_name, avatar, country, title, last_time FROM accounts;

-- The author of the game's own maps. It has no credentials, and players' ids follow its id.
INSERT OR IGNORE INTO accounts (id, platform, nick_name) VALUES (100000, 'system', 'Hexmarch');

CREATE TABLE IF NOT EXISTS credentials (
    kind TEXT NOT NULL,
    name_hash TEXT NOT NULL,
    secret_hash TEXT NOT NULL,
    account INTEGER NOT NULL REFERENCES accounts,
    PRIMARY KEY (kind, name_hash)
);

CREATE TABLE IF NOT EXISTS tokens (
    kind TEXT NOT NULL,
    hash TEXT NOT NULL,
    subject TEXT NOT NULL,
    expires INTEGER,
    PRIMARY KEY (kind, hash)
);
CREATE INDEX IF NOT EXISTS tokens_of_subject ON tokens (kind, subject);

-- The login token of the device that has loaded an account's profile last. Only that one may change it.
CREATE TABLE IF NOT EXISTS profile_devices (
    account INTEGER PRIMARY KEY REFERENCES accounts,
    token_hash TEXT NOT NULL
);

-- Packs of diamonds. A store gives a receipt when the order is paid.
CREATE TABLE IF NOT EXISTS orders (
    id TEXT PRIMARY KEY,
    account INTEGER NOT NULL REFERENCES accounts,
    pack TEXT NOT NULL,
    diamonds INTEGER NOT NULL,
    receipt TEXT NOT NULL DEFAULT '',
    delivered INTEGER NOT NULL DEFAULT 0,
    time INTEGER NOT NULL
);
CREATE INDEX IF NOT EXISTS orders_of_account ON orders (account);

-- What was bought for diamonds. Products are ids of the table strengthen.
CREATE TABLE IF NOT EXISTS purchases (
    account INTEGER NOT NULL REFERENCES accounts,
    product TEXT NOT NULL,
    price INTEGER NOT NULL,
    time INTEGER NOT NULL,
    PRIMARY KEY (account, product)
);

CREATE TABLE IF NOT EXISTS maps (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    no TEXT NOT NULL UNIQUE,
    owner INTEGER NOT NULL REFERENCES accounts,
    published INTEGER NOT NULL DEFAULT 0,
    type TEXT NOT NULL,
    classes TEXT NOT NULL,
    title TEXT NOT NULL,
    description TEXT NOT NULL,
    data TEXT NOT NULL,
    tags TEXT NOT NULL,
    app_version TEXT NOT NULL,
    starts INTEGER NOT NULL DEFAULT 0,
    create_time INTEGER NOT NULL,
    update_time INTEGER NOT NULL,
    version_time INTEGER NOT NULL
);

-- One address can leave thousands of maps a day, with up to 37 KB each. Without these, the lists and the look for lost files at
-- the start would read them all, and everybody waits meanwhile.
CREATE INDEX IF NOT EXISTS maps_versions ON maps (no, version_time);
CREATE INDEX IF NOT EXISTS maps_of_owner ON maps (owner);

-- All that a list looks at of the maps which it does not show. Their rows lie all over the file: of ten thousand maps it would take seconds
-- to read them from the disk.
CREATE INDEX IF NOT EXISTS maps_listed ON maps (id, no, published, owner, type, classes, title, tags) WHERE published;
DROP INDEX IF EXISTS maps_published;

-- The version of a map's latest file. It begins when the owner updates the map.
CREATE TABLE IF NOT EXISTS map_uploads (
    map TEXT PRIMARY KEY REFERENCES maps (no) ON DELETE CASCADE,
    version INTEGER NOT NULL
);

-- Files that an upload, an update or a deletion may have replaced, and when. A day later those that no map needs are deleted.
CREATE TABLE IF NOT EXISTS map_former_files (
    map TEXT NOT NULL,
    version INTEGER NOT NULL,
    time INTEGER NOT NULL,
    PRIMARY KEY (map, version)
);
CREATE INDEX IF NOT EXISTS map_former_files_by_time ON map_former_files (time);

-- What a player has done with a map; the kinds are those of MapMark. The detail of a feedback is the stars that it gives.
CREATE TABLE IF NOT EXISTS map_marks (
    map TEXT NOT NULL REFERENCES maps (no) ON DELETE CASCADE,
    kind TEXT NOT NULL,
    account INTEGER NOT NULL REFERENCES accounts,
    detail TEXT NOT NULL,
    PRIMARY KEY (map, kind, account)
);

-- How many such marks there are. A list of maps would else count them all, and there are ever more.
CREATE TABLE IF NOT EXISTS map_totals (
    map TEXT NOT NULL REFERENCES maps (no) ON DELETE CASCADE,
    kind TEXT NOT NULL,
    detail TEXT NOT NULL,
    marks INTEGER NOT NULL,
    PRIMARY KEY (map, kind, detail)
);
CREATE TRIGGER IF NOT EXISTS mark_added AFTER INSERT ON map_marks BEGIN
    INSERT INTO map_totals VALUES (NEW.map, NEW.kind, NEW.detail, 1) ON CONFLICT DO UPDATE SET marks = marks + 1;
END;
CREATE TRIGGER IF NOT EXISTS mark_removed AFTER DELETE ON map_marks BEGIN
    UPDATE map_totals SET marks = marks - 1 WHERE map = OLD.map AND kind = OLD.kind AND detail = OLD.detail;
END;

-- For a data folder that is older than the totals. A feedback held all answers there, as a list of {key, value}.
UPDATE map_marks
    SET detail = IFNULL((
        SELECT CAST(json_extract(detail, fullkey || '.value') AS INTEGER)
        FROM json_each(iif(json_valid(detail), detail, '[]'))
        WHERE json_extract(detail, fullkey || '.key') = '喜欢' AND json_extract(detail, fullkey || '.value') BETWEEN 1 AND 5
    ), '')
    WHERE kind = 'Feedback' AND length(detail) > 1;
INSERT INTO map_totals
    SELECT map, kind, detail, COUNT(*) FROM map_marks
    WHERE NOT EXISTS (SELECT * FROM map_totals) GROUP BY map, kind, detail;

-- Those that have begun, by the names which the owner gave them.
CREATE TABLE IF NOT EXISTS seasons (name TEXT PRIMARY KEY);

-- Reports of finished battles. A report that arrives twice is kept once.
CREATE TABLE IF NOT EXISTS map_reports (
    id INTEGER PRIMARY KEY,
    map TEXT NOT NULL REFERENCES maps (no) ON DELETE CASCADE,
    room TEXT NOT NULL,
    meta TEXT NOT NULL,
    time INTEGER NOT NULL,
    UNIQUE (map, room, meta)
);

CREATE TABLE IF NOT EXISTS follows (
    account INTEGER NOT NULL REFERENCES accounts,
    author INTEGER NOT NULL REFERENCES accounts,
    PRIMARY KEY (account, author)
);

-- Both directions are stored.
CREATE TABLE IF NOT EXISTS friends (
    account INTEGER NOT NULL REFERENCES accounts,
    friend INTEGER NOT NULL REFERENCES accounts,
    PRIMARY KEY (account, friend)
);

CREATE TABLE IF NOT EXISTS friend_requests (
    sender INTEGER NOT NULL REFERENCES accounts,
    addressee INTEGER NOT NULL REFERENCES accounts,
    PRIMARY KEY (sender, addressee)
);

-- A player whose request was refused or taken back cannot ask the same player again before the bar expires.
CREATE TABLE IF NOT EXISTS friend_bars (
    sender INTEGER NOT NULL REFERENCES accounts,
    addressee INTEGER NOT NULL REFERENCES accounts,
    expires INTEGER NOT NULL,
    PRIMARY KEY (sender, addressee)
);

-- The latest lines of each topic. Ids must not be used again, because chat_reads names them.
CREATE TABLE IF NOT EXISTS chat_lines (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    topic TEXT NOT NULL,
    sender INTEGER NOT NULL REFERENCES accounts,
    text TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS chat_lines_of_topic ON chat_lines (topic, id);

-- The last line that a player has read.
CREATE TABLE IF NOT EXISTS chat_reads (
    topic TEXT NOT NULL,
    account INTEGER NOT NULL REFERENCES accounts,
    line INTEGER NOT NULL,
    PRIMARY KEY (topic, account)
);

-- The lowest sort_key leads: it is the value on boards of times and its negative elsewhere. The earlier entry wins a tie.
CREATE TABLE IF NOT EXISTS scores (
    board TEXT NOT NULL,
    account INTEGER NOT NULL REFERENCES accounts,
    value INTEGER NOT NULL,
    sort_key INTEGER NOT NULL,
    ticks INTEGER NOT NULL,
    PRIMARY KEY (board, account)
);
CREATE INDEX IF NOT EXISTS scores_of_account ON scores (account);

-- With all columns, since a board is chosen from thousands of rows, which lie all over the file.
CREATE INDEX IF NOT EXISTS scores_ranked ON scores (board, sort_key, ticks, account, value);
DROP INDEX IF EXISTS scores_in_order;

-- Ranked matches; characters is a JSON object from player id to character id.
CREATE TABLE IF NOT EXISTS matches (
    room TEXT PRIMARY KEY,
    characters TEXT NOT NULL,
    settled INTEGER NOT NULL
);

-- Of earlier builds: from which addresses everything came.
DROP TABLE IF EXISTS account_addresses;
DROP TABLE IF EXISTS map_addresses;
DROP TABLE IF EXISTS map_report_addresses;
DROP TABLE IF EXISTS friend_request_addresses;
DROP TABLE IF EXISTS chat_line_addresses;
