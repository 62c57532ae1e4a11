// The app's one queue of lesson downloads: two at a time, the oldest first, each with one second try. What is unfinished
// outlasts a restart, but nothing starts by itself then.
import { listOf, number, shape, text } from '@/api/read';
import { failureText } from '@/api/refusal';
import { currentOwner } from '@/api/user';
import { toast } from '@/platform/dialogs';
import { dropOfflineCopy } from '@/platform/offline';
import {
  cancelAndDeleteFilm,
  downloadFilm,
  filmId,
  getAllDownloadInfo,
  pauseFilm,
  type DownloadReport,
} from '@/platform/player/download';
import { storage } from '@/platform/storage';
import { emit } from '@/shell';
import { parseJson } from '@/utils/json';
import { shallowReactive, shallowRef } from 'vue';
import { recordingToken, videoToken } from '../videos';
import { removeCourseDownList } from './courseDownList';
import {
  filmOf,
  prepareForOffline,
  readDownloads,
  readKeptCourse,
  readVideo,
  updateDbData,
  type KeptCourse,
  type Video,
} from './downloaded';

type Status = 'pending' | 'downloading' | 'paused' | 'error' | 'finished';

/** What was under way when the app ended has been paused by that. */
const readStatus = (status: unknown): Status =>
  status === 'pending' || status === 'error' ? status : 'paused';

/** The vendor's token is no part of it: every start fetches a new one. */
const readJob = shape({
  id: text,
  video: readVideo,
  course: readKeptCourse,
  status: readStatus,
  /** In whole per cent. */
  progress: number,
  createTime: number,
  /** Failures so far, of the start and of the download. */
  retryCount: number,
  /** Of the last failure, in words. */
  reason: text,
});
export type DownloadJob = ReturnType<typeof readJob>;

const AT_ONCE = 2;
const noNetwork = '请检查网络后重试';

const percent = (of: { downloadedLength: number; totalLength: number }) =>
  Math.round((of.downloadedLength * 100) / of.totalLength);

export class DownloadService {
  /** In the order of their adding. A finished one stays until its course is in the table. */
  private readonly jobs = shallowRef<DownloadJob[]>([]);
  /** They go before those that only wait. */
  private readonly resumed = new WeakSet<DownloadJob>();
  private isScheduling = false;
  private isRestored = false;

  /** Templates follow the list and its tasks. */
  get tasks(): readonly Readonly<DownloadJob>[] {
    return this.jobs.value.filter(({ status }) => status !== 'finished');
  }

  taskOf(lesson: Video): Readonly<DownloadJob> | undefined {
    return this.find(filmId(filmOf(lesson)));
  }

  /** Only the first call does anything. The tasks are there at once, how far they had got a moment later. */
  restoreDownloadTasks(): void {
    if (this.isRestored) return;
    this.isRestored = true;
    const cached = listOf(readJob)(parseJson(storage.get('download_tasks_cache')));
    this.jobs.value = cached.map((task) => shallowReactive(task));
    this.restoreProgress().catch((error: unknown) => console.info('获取下载记录失败', error));
  }

  /** Gives whether the lesson is new in the queue. */
  addDownloadTask(lesson: Video, course: KeptCourse): boolean {
    this.restoreDownloadTasks();
    const id = filmId(filmOf(lesson));
    if (this.find(id)) {
      void toast('任务已存在');
      return false;
    }
    const task = readJob({ id, video: lesson, course, status: 'pending', createTime: Date.now() });
    this.change([...this.jobs.value, shallowReactive(task)]);
    prepareForOffline();
    return true;
  }

  pauseTask(id: string): void {
    const task = this.find(id);
    if (task?.status !== 'downloading') return;
    this.pause(task);
    this.change();
  }

  /** The task takes a place at once, if need be that of the oldest running one. */
  resumeTask(id: string): void {
    const task = this.find(id);
    if (task?.status !== 'paused') return;
    const [oldest, ...others] = this.withStatus('downloading');
    if (oldest && others.length + 1 >= AT_ONCE) this.pause(oldest);
    task.status = 'pending';
    this.resumed.add(task);
    this.change();
  }

  retryTask(id: string): void {
    const task = this.find(id);
    if (task?.status !== 'error') return;
    task.status = 'pending';
    task.retryCount = 0;
    this.change();
  }

  async deleteTask(id: string): Promise<void> {
    const task = this.find(id);
    if (!task) return;
    this.remove(task);
    try {
      await cancelAndDeleteFilm(filmOf(task.video));
      // It was whole, and may have been counted.
      if (task.progress === 100) await updateDbData(task.course);
    } catch (error) {
      console.warn('[DownloadService] cancel native 失败', error);
    }
  }

  /** Leaves nothing on the phone: no task, no film, no table, no copy of the app. */
  async forgetDownloads(): Promise<void> {
    const queued = this.jobs.value.map(({ video }) => filmOf(video));
    this.jobs.value = [];
    this.isRestored = false;
    storage.remove('download_tasks_cache');
    storage.remove('hasDownloads');
    await Promise.all(queued.map(cancelAndDeleteFilm));
    const films = await getAllDownloadInfo();
    await Promise.all([...films.map(cancelAndDeleteFilm), removeCourseDownList(), dropOfflineCopy()]);
    await readDownloads();
  }

  private find(id: string): DownloadJob | undefined {
    return this.jobs.value.find((task) => task.id === id);
  }

  private withStatus(status: Status): DownloadJob[] {
    return this.jobs.value.filter((task) => task.status === status);
  }

  /** A late token or report is for a task that may have been paused or deleted since. */
  private isRunning(task: DownloadJob): boolean {
    return this.withStatus('downloading').includes(task);
  }

  private async restoreProgress(): Promise<void> {
    for (const info of await getAllDownloadInfo()) {
      const task = this.find(filmId(info));
      if (task) task.progress = percent(info);
    }
  }

  private pause(task: DownloadJob): void {
    pauseFilm(filmOf(task.video));
    task.status = 'paused';
  }

  private remove(task: DownloadJob): void {
    if (this.jobs.value.includes(task)) this.change(this.jobs.value.filter((other) => other !== task));
  }

  /** After every change of the list or of a status; progress alone is not worth a write. */
  private change(jobs = this.jobs.value): void {
    this.jobs.value = jobs;
    this.saveCache();
    void this.scheduleDownloads();
  }

  private saveCache(): void {
    storage.set('download_tasks_cache', JSON.stringify(this.jobs.value));
  }

  private nextTask(): DownloadJob | undefined {
    if (this.withStatus('downloading').length >= AT_ONCE) return undefined;
    const waiting = this.withStatus('pending');
    return waiting.find((task) => this.resumed.has(task)) ?? waiting[0];
  }

  /** Starts one after the other, and looks for work anew after each. */
  private async scheduleDownloads(): Promise<void> {
    if (this.isScheduling) return;
    this.isScheduling = true;
    for (let task = this.nextTask(); task; task = this.nextTask()) await this.startDownload(task);
    this.isScheduling = false;
  }

  private async startDownload(task: DownloadJob): Promise<void> {
    task.status = 'downloading';
    this.resumed.delete(task);
    this.saveCache();
    const film = filmOf(task.video);
    const quietly = { indicator: false };
    try {
      const { code, msg, token } = await (film.type === 0
        ? videoToken(film.videoId, quietly)
        : recordingToken(film.roomId, film.sessionId, quietly));
      if (code !== 0) this.fail(task, '下载失败', msg || '视频暂时无法下载');
      else if (this.isRunning(task)) downloadFilm(film, token, (report) => this.handleProgress(task, report));
    } catch (failure) {
      this.fail(task, '下载失败', failureText(failure, noNetwork));
    }
  }

  private handleProgress(task: DownloadJob, report: DownloadReport): void {
    if (report.event === 'onError')
      return this.fail(task, '下载出错', report.isDiskFull ? '手机存储空间不足' : noNetwork);
    task.progress = percent(report);
    if (report.event === 'onFinish' && this.tasks.includes(task)) void this.finish(task);
  }

  private fail(task: DownloadJob, words: string, reason: string): void {
    if (!this.isRunning(task)) return;
    console.info('[DownloadService]', words, reason);
    task.retryCount += 1;
    task.reason = reason;
    task.status = task.retryCount > 1 ? 'error' : 'pending';
    if (task.status === 'error') void toast(words);
    this.change();
  }

  /** Should the app end before the table knows of the lesson, its task is still in the cache, to be resumed. */
  private async finish(task: DownloadJob): Promise<void> {
    task.status = 'finished';
    void this.scheduleDownloads();
    try {
      await updateDbData(task.course, currentOwner());
      this.remove(task);
      emit('downloadCompleted', task);
    } catch (error) {
      console.info('新增数据失败:', error);
      task.status = 'error';
      task.reason = '下载记录未能保存';
      void toast('下载出错');
      if (this.jobs.value.includes(task)) this.saveCache();
    }
  }
}

export const downloadService = new DownloadService();
