PRAGMA foreign_keys=OFF;
BEGIN TRANSACTION;
CREATE TABLE accounts (
    id INTEGER PRIMARY KEY,
    platform TEXT NOT NULL,
    nick_name TEXT NOT NULL,
    avatar TEXT NOT NULL DEFAULT 'adult_1',
    country TEXT NOT NULL DEFAULT '',
    title INTEGER NOT NULL DEFAULT 0,
    last_time INTEGER NOT NULL DEFAULT 0,
    user_data TEXT NOT NULL DEFAULT '{}'
);
INSERT INTO accounts VALUES(100000,'system','Hexmarch','adult_1','',0,0,'{}');
INSERT INTO accounts VALUES(100001,'guest','Ann','adult_1','',0,1798650693,'{"gold":{"1":500}}');
INSERT INTO accounts VALUES(100002,'guest','Bob','adult_1','',0,1798650693,'{}');
CREATE TABLE credentials (
    kind TEXT NOT NULL,
    name_hash TEXT NOT NULL,
    secret_hash TEXT NOT NULL,
    account INTEGER NOT NULL REFERENCES accounts,
    PRIMARY KEY (kind, name_hash)
);
INSERT INTO credentials VALUES('guest secret','3eb1bd439947eb762998e566ccc2e099c791118b2f40579cc4f7da2b5061b7f9','',100001);
INSERT INTO credentials VALUES('guest secret','4ba68aa8767bde72e8c798ee82d1275291cea73e72ad74d35ecf48e41386eb82','',100002);
CREATE TABLE tokens (
    kind TEXT NOT NULL,
    hash TEXT NOT NULL,
    subject TEXT NOT NULL,
    expires INTEGER,
    PRIMARY KEY (kind, hash)
);
INSERT INTO tokens VALUES('Login','6b8192fd5507746df88fa091722ada1fc64e338e5d44da036cf608507a8df301','100001',NULL);
INSERT INTO tokens VALUES('Login','d6006446d2bdbf13f85d4bc453a0f6ab5367377f0cf8a9e2fd291d6d0bdf1b65','100002',NULL);
CREATE TABLE profile_devices (
    account INTEGER PRIMARY KEY REFERENCES accounts,
    token_hash TEXT NOT NULL
);
INSERT INTO profile_devices VALUES(100001,'6b8192fd5507746df88fa091722ada1fc64e338e5d44da036cf608507a8df301');
CREATE TABLE orders (
    id TEXT PRIMARY KEY,
    account INTEGER NOT NULL REFERENCES accounts,
    pack TEXT NOT NULL,
    diamonds INTEGER NOT NULL,
    receipt TEXT NOT NULL DEFAULT '',
    delivered INTEGER NOT NULL DEFAULT 0,
    time INTEGER NOT NULL
);
CREATE TABLE purchases (
    account INTEGER NOT NULL REFERENCES accounts,
    product TEXT NOT NULL,
    price INTEGER NOT NULL,
    time INTEGER NOT NULL,
    PRIMARY KEY (account, product)
);
CREATE TABLE maps (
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
INSERT INTO maps VALUES(13,'10203040',100001,1,'battle','stage','Ford','A river','{"playerList":[{"identity":1}]}','[]','1.0',0,1798650693,1798650693,1798650693);
CREATE TABLE map_uploads (
    map TEXT PRIMARY KEY REFERENCES maps (no) ON DELETE CASCADE,
    version INTEGER NOT NULL
);
INSERT INTO map_uploads VALUES('10203040',1798650693);
CREATE TABLE map_former_files (
    map TEXT NOT NULL,
    version INTEGER NOT NULL,
    time INTEGER NOT NULL,
    PRIMARY KEY (map, version)
);
INSERT INTO map_former_files VALUES('10203040',1798650693,1798650693);
CREATE TABLE map_marks (
    map TEXT NOT NULL REFERENCES maps (no) ON DELETE CASCADE,
    kind TEXT NOT NULL,
    account INTEGER NOT NULL REFERENCES accounts,
    detail TEXT NOT NULL,
    PRIMARY KEY (map, kind, account)
);
INSERT INTO map_marks VALUES('10203040','Like',100002,'');
INSERT INTO map_marks VALUES('10203040','Feedback',100002,'4');
INSERT INTO map_marks VALUES('10203040','Collect',100002,'');
CREATE TABLE map_totals (
    map TEXT NOT NULL REFERENCES maps (no) ON DELETE CASCADE,
    kind TEXT NOT NULL,
    detail TEXT NOT NULL,
    marks INTEGER NOT NULL,
    PRIMARY KEY (map, kind, detail)
);
INSERT INTO map_totals VALUES('10203040','Like','',1);
INSERT INTO map_totals VALUES('10203040','Feedback','4',1);
INSERT INTO map_totals VALUES('10203040','Collect','',1);
CREATE TABLE seasons (name TEXT PRIMARY KEY);
CREATE TABLE map_reports (
    id INTEGER PRIMARY KEY,
    map TEXT NOT NULL REFERENCES maps (no) ON DELETE CASCADE,
    room TEXT NOT NULL,
    meta TEXT NOT NULL,
    time INTEGER NOT NULL,
    UNIQUE (map, room, meta)
);
INSERT INTO map_reports VALUES(1,'10203040','room','{"playerList":[{"user":{"id":"100002","name":"Bob"}}]}',1798650693);
CREATE TABLE follows (
    account INTEGER NOT NULL REFERENCES accounts,
    author INTEGER NOT NULL REFERENCES accounts,
    PRIMARY KEY (account, author)
);
INSERT INTO follows VALUES(100001,100002);
INSERT INTO follows VALUES(100002,100001);
CREATE TABLE friends (
    account INTEGER NOT NULL REFERENCES accounts,
    friend INTEGER NOT NULL REFERENCES accounts,
    PRIMARY KEY (account, friend)
);
INSERT INTO friends VALUES(100001,100002);
INSERT INTO friends VALUES(100002,100001);
CREATE TABLE friend_requests (
    sender INTEGER NOT NULL REFERENCES accounts,
    addressee INTEGER NOT NULL REFERENCES accounts,
    PRIMARY KEY (sender, addressee)
);
CREATE TABLE friend_bars (
    sender INTEGER NOT NULL REFERENCES accounts,
    addressee INTEGER NOT NULL REFERENCES accounts,
    expires INTEGER NOT NULL,
    PRIMARY KEY (sender, addressee)
);
CREATE TABLE chat_lines (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    topic TEXT NOT NULL,
    sender INTEGER NOT NULL REFERENCES accounts,
    text TEXT NOT NULL
);
INSERT INTO chat_lines VALUES(1,'friend:100001_100002',100002,'Hello Ann');
CREATE TABLE chat_reads (
    topic TEXT NOT NULL,
    account INTEGER NOT NULL REFERENCES accounts,
    line INTEGER NOT NULL,
    PRIMARY KEY (topic, account)
);
CREATE TABLE scores (
    board TEXT NOT NULL,
    account INTEGER NOT NULL REFERENCES accounts,
    value INTEGER NOT NULL,
    sort_key INTEGER NOT NULL,
    ticks INTEGER NOT NULL,
    PRIMARY KEY (board, account)
);
INSERT INTO scores VALUES('challenge-1',100001,90,90,639342474936864638);
INSERT INTO scores VALUES('trophy_total',100001,10,-10,639342474937650170);
INSERT INTO scores VALUES('trophy_map_1',100001,10,-10,639342474937651419);
INSERT INTO scores VALUES('trophy_char_2',100001,10,-10,639342474937651626);
INSERT INTO scores VALUES('trophy_map_1_char_2',100001,10,-10,639342474937651777);
INSERT INTO scores VALUES('trophy_total',100002,5,-5,639342474937653918);
INSERT INTO scores VALUES('trophy_map_1',100002,5,-5,639342474937654112);
INSERT INTO scores VALUES('trophy_char_3',100002,5,-5,639342474937654256);
INSERT INTO scores VALUES('trophy_map_1_char_3',100002,5,-5,639342474937654393);
CREATE TABLE matches (
    room TEXT PRIMARY KEY,
    characters TEXT NOT NULL,
    settled INTEGER NOT NULL
);
INSERT INTO matches VALUES('r1','{"100001":2,"100002":3}',1);
DELETE FROM sqlite_sequence;
INSERT INTO sqlite_sequence VALUES('maps',13);
INSERT INTO sqlite_sequence VALUES('chat_lines',1);
CREATE INDEX accounts_by_name ON accounts (nick_name COLLATE NOCASE, last_time);
CREATE INDEX tokens_of_subject ON tokens (kind, subject);
CREATE INDEX orders_of_account ON orders (account);
CREATE INDEX maps_versions ON maps (no, version_time);
CREATE INDEX maps_of_owner ON maps (owner);
CREATE INDEX maps_listed ON maps (id, no, published, owner, type, classes, title, tags) WHERE published;
CREATE INDEX map_former_files_by_time ON map_former_files (time);
CREATE INDEX chat_lines_of_topic ON chat_lines (topic, id);
CREATE INDEX scores_of_account ON scores (account);
CREATE INDEX scores_ranked ON scores (board, sort_key, ticks, account, value);
CREATE VIEW players AS
    SELECT id, platform, nick_name, avatar, country, title, last_time FROM accounts;
CREATE TRIGGER mark_added AFTER INSERT ON map_marks BEGIN
    INSERT INTO map_totals VALUES (NEW.map, NEW.kind, NEW.detail, 1) ON CONFLICT DO UPDATE SET marks = marks + 1;
END;
CREATE TRIGGER mark_removed AFTER DELETE ON map_marks BEGIN
    UPDATE map_totals SET marks = marks - 1 WHERE map = OLD.map AND kind = OLD.kind AND detail = OLD.detail;
END;
COMMIT;
