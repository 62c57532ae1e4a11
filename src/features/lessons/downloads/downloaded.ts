// Tells which lessons are on the phone. The vendor's list of downloads decides, and the table of courses is updated
// from it.
import { number, shape, text } from '@/api/read';
import { dropOfflineCopy, keepOfflineCopy } from '@/platform/offline';
import { filmId, FINISHED, getAllDownloadInfo, playback, video, type Film } from '@/platform/player/download';
import { storage } from '@/platform/storage';
import { parseJson } from '@/utils/json';
import { shallowRef } from 'vue';
import { flatSections, readCatalogue, type Catalogue, type CatalogueGroup } from '../catalogue';
import {
  deleteContent,
  insertOrUpdateByCourseId,
  queryCount,
  removeCourseDownList,
  selectTableData,
  type DownloadedCourse,
} from './courseDownList';
import { coursesOfOthers, forgetOwners, noteOwner } from './courseOwners';
import { callsFor } from './filmCalls';

export const readVideo = shape({
  name: text,
  sectionType: text,
  videoId: text,
  roomId: text,
  sessionId: text,
});
/** The fields of a lesson that its download needs. */
export type Video = ReturnType<typeof readVideo>;

export const filmOf = ({ sectionType, videoId, roomId, sessionId }: Video): Film =>
  sectionType === '点播' ? video(videoId) : playback(roomId, sessionId);

const isAmong = (films: Film[], wanted: Film) =>
  films.some((film) => film.type === wanted.type && filmId(film) === filmId(wanted));

const finished = shallowRef<Film[]>([]);

/** The answer is reactive, and dates from the last call of `readDownloads`. */
export const isDownloaded = (lesson: Video): boolean => isAmong(finished.value, filmOf(lesson));

export async function readDownloads(): Promise<void> {
  finished.value = (await getAllDownloadInfo()).filter(({ status }) => status === FINISHED);
}

export const countDownloads = (catalogue: Catalogue): number =>
  flatSections(catalogue).filter(({ lesson }) => isDownloaded(lesson)).length;

const keepIn = <Child>(groups: CatalogueGroup<Child>[], keep: (children: Child[]) => Child[]) =>
  groups
    .map((group) => ({ ...group, sectionList: keep(group.sectionList) }))
    .filter(({ sectionList }) => sectionList.length > 0);

const withDownloads = (groups: CatalogueGroup[]) => keepIn(groups, (lessons) => lessons.filter(isDownloaded));

/** The downloaded lessons, in the chapters and sections that have any. */
export const downloadedPart = ({ catalogLevel, muluList }: Catalogue): Catalogue =>
  catalogLevel === 'two'
    ? { catalogLevel, muluList: withDownloads(muluList) }
    : { catalogLevel, muluList: keepIn(muluList, withDownloads) };

/** All accounts of a phone share its downloads: a student's progress, exercises and room codes stay out of them. */
const keptFields = ['catalogLevel', 'muluList', 'directory', 'isShow', 'sectionList', 'tags'].concat(
  Object.keys(readVideo({})),
);
const asText = (part: object) => JSON.stringify(part, keptFields);

/** The fields of a course that are stored with its downloads. */
export const readKeptCourse = shape({
  id: number,
  name: text,
  courseType: text,
  catalogue: (catalogue) => readCatalogue(parseJson(asText(readCatalogue(catalogue)))),
});
export type KeptCourse = ReturnType<typeof readKeptCourse>;

export const courseOfRow = (row: DownloadedCourse): KeptCourse => ({
  id: row.courseId,
  name: row.courseName,
  courseType: row.courseType,
  catalogue: readCatalogue({ catalogLevel: row.catalogLevel, muluList: parseJson(row.muluList) }),
});

/** Caches the app for a start without a network. After a failure, the next download or visit tries again. */
export function prepareForOffline(): void {
  keepOfflineCopy().catch((error: unknown) => console.info('The app will need a network to start.', error));
}

/** Brings the course's row in line with the films that are there. Without `userOpenid` the row keeps the one it has. */
export async function updateDbData(course: KeptCourse, userOpenid?: string): Promise<void> {
  await readDownloads();
  const { id: courseId, name: courseName, courseType, catalogue } = course;
  const downNum = countDownloads(catalogue);
  if (downNum === 0) return removeCourse(courseId);
  const { catalogLevel } = catalogue;
  const muluList = asText(catalogue.muluList);
  storage.set('hasDownloads', true);
  if (userOpenid) noteOwner(userOpenid, courseId);
  prepareForOffline();
  await insertOrUpdateByCourseId({
    courseId,
    courseName,
    catalogLevel,
    courseType,
    downNum,
    userOpenid,
    muluList,
  });
}

async function removeCourse(courseId: number): Promise<void> {
  const row = (await selectTableData()).find((one) => one.courseId === courseId);
  if (row) await deleteContent(row.id);
  forgetOwners(courseId);
  if ((await queryCount()) === 0) await noteNoDownloads();
}

async function noteNoDownloads(): Promise<void> {
  storage.remove('hasDownloads');
  await dropOfflineCopy();
}

/** Removes an account from the table, and returns the rows that other accounts still use. */
async function leaveCourses(userOpenid: string): Promise<DownloadedCourse[]> {
  const shared = coursesOfOthers(userOpenid);
  if (shared.length === 0) {
    await Promise.all([removeCourseDownList(), noteNoDownloads()]);
    return [];
  }
  const rows = await selectTableData();
  for (const { courseId, ...row } of rows) {
    if (!shared.includes(courseId)) await removeCourse(courseId);
    else if (row.userOpenid === userOpenid) await insertOrUpdateByCourseId({ courseId, userOpenid: '' });
  }
  return rows.filter(({ courseId }) => shared.includes(courseId));
}

/** Deletes all but the courses of other accounts, and the lessons that these have `queued`. */
export async function removeDownloadsOf(userOpenid: string, queued: Video[]): Promise<void> {
  const rows = await leaveCourses(userOpenid);
  const listed = rows.flatMap((row) => flatSections(courseOfRow(row).catalogue)).map(({ lesson }) => lesson);
  const kept = [...listed, ...queued].map(filmOf);
  const films = (await getAllDownloadInfo()).filter((film) => !isAmong(kept, film));
  await Promise.all(films.map((film) => callsFor(film).cancelAndDelete()));
  await readDownloads();
}
