// The phone's table of courses with downloaded lessons, which can be listed and opened without a network. A course has
// one row, whoever has downloaded it.
import { number, shape, text } from '@/api/read';
import { PlatformFailure } from '@/platform/failure';
import { removeDatabase, withDatabase, type Sql } from '@/platform/sqlite';

const dbPath = 'sqlite/qrvCacheSqlite.db';

const createTable = `CREATE TABLE IF NOT EXISTS courseDownList (
  id INTEGER PRIMARY KEY AUTOINCREMENT, courseId INTEGER, courseName varchar(500), catalogLevel varchar(50),
  downNum varchar(50), courseType varchar(100), userOpenid varchar(45), muluList TEXT)`;

/** Only these column names are ever written into an SQL statement. */
const columns = ['courseName', 'catalogLevel', 'downNum', 'courseType', 'userOpenid', 'muluList'] as const;

const readRow = shape({
  id: number,
  courseId: number,
  courseName: text,
  catalogLevel: text,
  downNum: number,
  courseType: text,
  userOpenid: text,
  /** The catalogue, as JSON text. */
  muluList: text,
});
export type DownloadedCourse = ReturnType<typeof readRow>;

/** SQLite is fetched when it is first used. Its own message for a failure says nothing to a student. */
function inWords(cause: unknown): never {
  if (cause instanceof PlatformFailure) throw cause;
  throw new Error('下载记录暂时无法打开，请联网后重试', { cause });
}

const withTable = <Result>(work: (sql: Sql) => Result) =>
  withDatabase(dbPath, (sql) => {
    sql(createTable);
    return work(sql);
  }).catch(inWords);

/** Changes only the fields that are given. */
export const insertOrUpdateByCourseId = (fields: Partial<DownloadedCourse> & { courseId: number }) =>
  withTable((sql) => {
    const { courseId } = fields;
    if (sql('SELECT id FROM courseDownList WHERE courseId = ?', courseId).length === 0)
      sql('INSERT INTO courseDownList (courseId) VALUES (?)', courseId);
    for (const column of columns) {
      const value = fields[column];
      if (value === undefined) continue;
      sql(
        `UPDATE courseDownList SET ${column} = ? WHERE courseId = ?`,
        value === '' ? null : value,
        courseId,
      );
    }
  });

export const selectContent = (id: number): Promise<DownloadedCourse | undefined> =>
  withTable((sql) => sql('SELECT * FROM courseDownList WHERE id = ?', id).map(readRow)[0]);

export const selectTableData = (): Promise<DownloadedCourse[]> =>
  withTable((sql) => sql('SELECT * FROM courseDownList').map(readRow));

export const deleteContent = (id: number): Promise<void> =>
  withTable((sql) => void sql('DELETE FROM courseDownList WHERE id = ?', id));

const withLessons = 'FROM courseDownList WHERE CAST(downNum AS INTEGER) > 0';
const count = (sql: Sql) => number(sql(`SELECT count(*) AS num ${withLessons}`)[0]?.num);

export const queryCount = (): Promise<number> => withTable(count);

/** Returns a page of the courses, with the newest first. The first page is 1. */
export const queryDataList = (page: number, size: number) =>
  withTable((sql) => {
    const total = count(sql);
    const rows = sql(`SELECT * ${withLessons} ORDER BY id DESC LIMIT ? OFFSET ?`, size, (page - 1) * size);
    return { records: rows.map(readRow), total, pages: Math.ceil(total / size) };
  });

export const removeCourseDownList = (): Promise<void> => removeDatabase(dbPath);
