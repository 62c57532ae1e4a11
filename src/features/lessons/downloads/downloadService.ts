// The queue of lesson downloads. It runs two at a time, the oldest first, and retries a failed one once. Unfinished
// tasks survive a restart, but do not start by themselves then. All accounts and windows see the same list, but a task
// starts only for the account and in the window that last requested it.
import { listOf, number, shape, text } from '@/api/read';
import { failureText, lacksLogin } from '@/api/refusal';
import { currentOwner, isOwner, isSignedIn } from '@/api/user';
import { toast } from '@/platform/dialogs';
import { dropOfflineCopy } from '@/platform/offline';
import { filmId, FINISHED, getAllDownloadInfo, type DownloadReport } from '@/platform/player/download';
import { storage } from '@/platform/storage';
import { emit, pages } from '@/shell';
import { parseJson } from '@/utils/json';
import { shallowReactive, shallowRef } from 'vue';
import {
  filmOf,
  prepareForOffline,
  readDownloads,
  readKeptCourse,
  readVideo,
  removeDownloadsOf,
  updateDbData,
  type KeptCourse,
  type Video,
} from './downloaded';
import type { WantedAnswer } from '../videos';
import { callsFor } from './filmCalls';

type Status = 'pending' | 'downloading' | 'paused' | 'error' | 'finished';

/** A task that was running when the app ended, or that another window runs, counts as paused here. */
const readStatus = (status: unknown): Status =>
  status === 'pending' || status === 'error' ? status : 'paused';

/** The vendor's token is not stored, because every start fetches a new one. */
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
  /** The message for the last failure. */
  reason: text,
  /** The account and the window that last requested the download. */
  userOpenid: text,
  windowId: number,
});
export type DownloadJob = ReturnType<typeof readJob>;

const readCache = () => listOf(readJob)(parseJson(storage.get('download_tasks_cache')));
const callsOf = ({ video }: DownloadJob) => callsFor(filmOf(video));

const AT_ONCE = 2;
const noNetwork = '请检查网络后重试';

const percent = (of: { downloadedLength: number; totalLength: number }) =>
  Math.round((of.downloadedLength * 100) / of.totalLength);

export class DownloadService {
  /** The tasks, oldest first. A finished task stays until its course has been written to the table. */
  private readonly jobs = shallowRef<DownloadJob[]>([]);
  /** Resumed tasks start before the other waiting ones. */
  private readonly resumed = new WeakSet<DownloadJob>();
  /** The tokens that taps have just requested. A task that starts later needs a newer one. */
  private readonly tappedTokens = new WeakMap<DownloadJob, Promise<WantedAnswer>>();
  private isScheduling = false;
  private isRestored = false;
  private readonly windowId = Math.random();
  private stopFollowing?: () => void;
  private reading = Promise.resolve();

  /** The list and its tasks are reactive. */
  get tasks(): readonly Readonly<DownloadJob>[] {
    return this.jobs.value.filter(({ status }) => status !== 'finished');
  }

  get activeCount(): number {
    return this.withStatus('downloading').length;
  }

  taskOf(lesson: Video): Readonly<DownloadJob> | undefined {
    return this.find(filmId(filmOf(lesson)));
  }

  /** Only the first call has an effect. The tasks are restored at once, and their progress a moment later. */
  restoreDownloadTasks(): void {
    if (this.isRestored) return;
    this.isRestored = true;
    this.readList();
    for (const task of this.withStatus('pending')) task.windowId = this.windowId;
    this.stopFollowing = storage.onChange((key) => {
      if (key !== 'download_tasks_cache') return;
      this.readList();
      this.tryStartNext();
    });
  }

  /** Resolves when every complete film is in the table, also one that could not be listed when its download ended. */
  allListed(): Promise<void> {
    this.restoreDownloadTasks();
    return this.readProgress();
  }

  /**
   * Resolves with false if the student does not want the download, once she has learned what it would end. If she has left the
   * page before she could answer, the task stays in the list, paused.
   */
  async addDownloadTask(lesson: Video, course: KeptCourse): Promise<boolean> {
    this.restoreDownloadTasks();
    const id = filmId(filmOf(lesson));
    if (this.find(id)) {
      void toast('任务已存在');
      return true;
    }
    const task = shallowReactive(readJob({ id, video: lesson, course, createTime: Date.now() }));
    const page = pages().at(-1);
    const asking = this.askFor(task);
    this.change([...this.jobs.value, task]);
    prepareForOffline();
    const isKept = (await asking) || pages().at(-1) !== page;
    if (!isKept) this.remove(task);
    return isKept;
  }

  pauseTask(id: string): void {
    const task = this.find(id);
    if (task?.status !== 'downloading') return;
    this.pause(task);
    this.change();
  }

  /** Starts the task at once. If two are running already, the older one is paused. */
  resumeTask(id: string): void {
    const task = this.find(id);
    if (task?.status !== 'paused' && task?.status !== 'pending') return;
    const [oldest] = this.withStatus('downloading');
    if (oldest && this.activeCount >= AT_ONCE) this.pause(oldest);
    void this.askFor(task);
    this.resumed.add(task);
    this.change();
  }

  retryTask(id: string): void {
    const task = this.find(id);
    if (task?.status !== 'error') return;
    void this.askFor(task);
    task.retryCount = 0;
    this.change();
  }

  async deleteTask(id: string): Promise<void> {
    const task = this.find(id);
    if (!task) return;
    this.remove(task);
    try {
      await callsOf(task).cancelAndDelete();
      // A complete download may already be counted in the table.
      if (task.progress === 100) await updateDbData(task.course);
      if (this.jobs.value.length === 0 && !storage.get('hasDownloads')) await dropOfflineCopy();
    } catch (error) {
      console.warn('[DownloadService] cancel native 失败', error);
    }
  }

  /** Whether a waiting task will get its turn here without a further tap. */
  isInLine({ userOpenid, windowId }: DownloadJob): boolean {
    return windowId === this.windowId && isOwner(userOpenid);
  }

  tryStartNext(): void {
    void this.scheduleDownloads();
  }

  /** Deletes an account's download tasks and lessons from the phone, but keeps the courses that other accounts use. */
  async forgetDownloads(userOpenid: string): Promise<void> {
    this.restoreDownloadTasks();
    const own = this.jobs.value.filter((task) => task.userOpenid === userOpenid);
    const others = this.jobs.value.filter((task) => !own.includes(task));
    this.jobs.value = others;
    if (others.length > 0) this.saveCache();
    else this.forgetCache();
    await Promise.all(own.map((task) => callsOf(task).cancelAndDelete()));
    await removeDownloadsOf(
      userOpenid,
      others.map(({ video }) => video),
    );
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

  /** Reads the stored list, but keeps this window's own tasks. A task that another window took over or deleted stops. */
  private readList(): void {
    const jobs = readCache().map(
      (cached) => (cached.windowId === this.windowId && this.find(cached.id)) || shallowReactive(cached),
    );
    for (const task of this.withStatus('downloading')) if (!jobs.includes(task)) this.pause(task);
    this.jobs.value = jobs;
    void this.readProgress();
  }

  /** Never rejects. The calls follow each other, so that no film is listed twice. */
  private readProgress(): Promise<void> {
    this.reading = this.reading
      .then(() => this.compareWithFilms())
      .catch((error: unknown) => console.info('获取下载记录失败', error));
    return this.reading;
  }

  private async compareWithFilms(): Promise<void> {
    const complete: DownloadJob[] = [];
    for (const info of await getAllDownloadInfo()) {
      const task = this.find(filmId(info));
      if (!task) continue;
      task.progress = percent(info);
      if (info.status === FINISHED && !['downloading', 'finished'].includes(task.status)) complete.push(task);
    }
    await readDownloads();
    for (const task of complete) await this.list(task);
  }

  /** Writes the task's course to the table. No other task starts because of that. */
  private async list(task: DownloadJob): Promise<void> {
    await updateDbData(task.course, task.userOpenid);
    this.jobs.value = this.jobs.value.filter((other) => other !== task);
    this.saveCache();
    emit('downloadCompleted', task);
  }

  /**
   * Puts a task in line for a tap. Its token is requested at once, because she may have to be asked something first. The queue
   * itself asks nothing when it reaches a task. Resolves with false if she declines or has left the page, and the task is
   * paused then.
   */
  private async askFor(task: DownloadJob): Promise<boolean> {
    task.status = 'pending';
    task.userOpenid = currentOwner();
    task.windowId = this.windowId;
    const token = callsOf(task).fetchToken({ mayAsk: true });
    this.tappedTokens.set(task, token);
    // A failure is reported when the task starts.
    const isWanted = await token.then(Boolean, () => true);
    this.tappedTokens.delete(task);
    if (isWanted) return true;
    this.pause(task);
    this.change();
    return false;
  }

  private pause(task: DownloadJob): void {
    callsOf(task).pause();
    task.status = 'paused';
  }

  private remove(task: DownloadJob): void {
    if (this.jobs.value.includes(task)) this.change(this.jobs.value.filter((other) => other !== task));
  }

  /** Call this after every change of the list or of a status. A change of progress alone is not saved. */
  private change(jobs = this.jobs.value): void {
    this.jobs.value = jobs;
    this.saveCache();
    this.tryStartNext();
  }

  private saveCache(): void {
    storage.set('download_tasks_cache', JSON.stringify(this.jobs.value));
  }

  private forgetCache(): void {
    storage.remove('download_tasks_cache');
    this.stopFollowing?.();
    this.isRestored = false;
  }

  private nextTask(): DownloadJob | undefined {
    if (this.activeCount >= AT_ONCE || !isSignedIn()) return undefined;
    const waiting = this.withStatus('pending').filter((task) => this.isInLine(task));
    return waiting.find((task) => this.resumed.has(task)) ?? waiting[0];
  }

  /** Starts the waiting tasks one by one, and reads the list again after each start. */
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
    const { fetchToken, download } = callsOf(task);
    const tapped = this.tappedTokens.get(task);
    this.tappedTokens.delete(task);
    try {
      const answer = await (tapped ?? fetchToken());
      if (!answer) return;
      const { code, msg, token } = answer;
      if (code !== 0) this.fail(task, '下载失败', msg || '视频暂时无法下载');
      else if (this.isRunning(task)) download(token, (report) => this.handleProgress(task, report));
    } catch (failure) {
      if (lacksLogin(failure) && !isSignedIn()) this.waitForLogin(task);
      else this.fail(task, '下载失败', failureText(failure, noNetwork));
    }
  }

  /** An ended login does not count as a failure, so the task keeps its position and its retry. */
  private waitForLogin(task: DownloadJob): void {
    if (!this.isRunning(task)) return;
    task.status = 'pending';
    this.saveCache();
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

  /**
   * The table needs SQLite, which may take a while to load. Should the app end before that, the task is still in the cache,
   * and the app offers the downloads, where `allListed` finds it.
   */
  private async finish(task: DownloadJob): Promise<void> {
    task.status = 'finished';
    storage.set('hasDownloads', true);
    this.tryStartNext();
    try {
      await this.list(task);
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
