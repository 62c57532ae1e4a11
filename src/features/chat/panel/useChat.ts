// The live side of a chat panel: its socket, and sending, receiving and revoking messages.
import { isRecord, listOf, shape, text } from '@/api/read';
import { refusalText } from '@/api/refusal';
import { uploadImage, uploadToFolder } from '@/api/upload';
import { beginNavigation } from '@/components/actions/beginNavigation';
import { useAction, type ActionOptions } from '@/components/actions/useAction';
import { toast } from '@/platform/dialogs';
import { keepFile, readFile, removeFile } from '@/platform/files';
import { leave, onBackPress, onHide, onShow } from '@/shell';
import { parseJson } from '@/utils/json';
import { computed, getCurrentScope, onScopeDispose, watch } from 'vue';
import { pause } from '@/utils/pause';
import { openChatSocket } from '../ChatSocket';
import {
  messageType,
  readMessage,
  REVOKE_WITHIN,
  REVOKED,
  UNREAD,
  type Message,
  type Remarks,
  type Session,
} from '../conversations';
import { HEARTBEAT } from '../frames';
import type { Conversation, ShownMessage } from './conversation';
import { startThread } from './thread';

/** Leaving waits this many ms at most for the last read marks. */
const MARKS_WITHIN = 1000;

/** What the phone keeps of a chat: the typed text, and the own messages that the service is not known to have. */
export const readChatDraft = shape({ text, unsent: listOf(readMessage) });
type ChatDraft = ReturnType<typeof readChatDraft>;

const notSent = { voice: '语音发送失败，请重试', picture: '图片上传失败' };

/**
 * Whether the phone still has a file. It is deleted once its message has been sent, and the student can do that in the chat that she
 * has opened again, while an upload from before is still running.
 */
const exists = (path: string): Promise<boolean> =>
  readFile(path).then(
    () => true,
    () => false,
  );

/** Whether the message's recording or picture has not been uploaded yet. Its content is then the path of the file. */
export const isOnPhone = ({ type, content }: Message): boolean =>
  type !== messageType.text && content.startsWith('file:');

/** The own messages that are only in the first list, or have another content there. */
const newIn = (some: Message[], others: Message[]): Message[] =>
  some.filter(
    ({ createTimer, content }) =>
      !others.some((other) => other.createTimer === createTimer && other.content === content),
  );

interface ChatHooks {
  /** The socket has opened, and the history has been read since. */
  onReady: () => void;
  /** A message of the other party has come over the socket. */
  onHeard: () => void;
  onSent: () => void;
}

function heartbeat({ sessionIds, fromName, fromOpenid }: Session) {
  const frame = {
    sessionIds,
    fromName,
    fromOpenid,
    toOpenid: fromOpenid,
    toName: fromName,
    content: HEARTBEAT,
  };
  return { every: 30_000, frame };
}

/** The message in a frame, unless the frame is malformed or belongs to another conversation. */
function messageIn(frame: string, session: Session): Message | undefined {
  const data = parseJson(frame);
  if (!isRecord(data)) return undefined;
  const message = readMessage(data);
  const belongs = !message.sessionIds || message.sessionIds === session.sessionIds;
  const isByParty = [session.toOpenid, session.fromOpenid].includes(message.fromOpenid);
  return belongs && isByParty && message.type > 0 && message.createTimer > 0 ? message : undefined;
}

export type Chat = ReturnType<typeof useChat>;

export function useChat(
  conversation: Conversation,
  draft: ChatDraft,
  { onReady, onHeard, onSent }: ChatHooks,
) {
  const scope = getCurrentScope();
  let isInFront = false;
  let isLeaving = false;

  const thread = startThread(conversation, () => isInFront);
  for (const message of draft.unsent) thread.add({ ...message, delivery: 'unconfirmed' });
  void thread.catchUp();

  /** The own messages that the service has not confirmed. */
  const unsent = computed(() =>
    thread.all.value.filter(({ id, fromOpenid }) => !id && fromOpenid === conversation.session.fromOpenid),
  );
  watch(unsent, keepChanges, { flush: 'sync' });

  /** The phone's list also names the unsent messages of other windows, so only what has changed here is changed in it. */
  function keepChanges(now: Message[], before: Message[]): void {
    const [changed, old] = [newIn(now, before), newIn(before, now)];
    if (changed.length + old.length === 0) return;
    const times = new Set([...changed, ...old].map(({ createTimer }) => createTimer));
    draft.unsent = [...draft.unsent.filter(({ createTimer }) => !times.has(createTimer)), ...changed];
  }

  const socket = openChatSocket({
    root: conversation.socketRoot,
    beat: heartbeat(conversation.session),
    // Also the first opening needs this: a message may have arrived between the first page and the connection.
    onOpen() {
      thread.all.value.filter(({ delivery }) => delivery === 'resent').forEach(transmit);
      void catchUp();
    },
    onText: receive,
  });

  watch(socket.linked, (isLinked) => isLinked || markUnconfirmed(), { flush: 'sync' });

  async function catchUp(): Promise<void> {
    await thread.catchUp();
    if (thread.closedBecause.value) thread.change(unsent.value, () => ({ delivery: 'unsent' }));
    if (socket.linked.value && !thread.failure.value) onReady();
  }

  const markUnconfirmed = () => thread.change(unsent.value, ({ delivery = 'unconfirmed' }) => ({ delivery }));

  function receive(frame: string): void {
    const { session } = conversation;
    const message = messageIn(frame, session);
    if (!message) return;
    thread.add(thread.asNew(message));
    // The frame shows that the network is back.
    if (thread.failure.value) void catchUp();
    if (message.fromOpenid === session.toOpenid) onHeard();
  }

  const markSeen = () =>
    thread.markRead((conversation.marksLive === 'atOnce' ? thread.all : thread.stored).value);

  /** Takes note that the reader has these new messages on the screen. */
  function see(messages: ShownMessage[]): void {
    thread.change(messages, () => ({ isNew: undefined }));
    void markSeen();
  }

  /** Tells the user when nothing can be sent. */
  function mustBeLinked(): boolean {
    if (!socket.linked.value) void toast('连接失败，无法发送消息，请退出重试！');
    return socket.linked.value;
  }

  /** A message is identified by its time, so no two get the same one. */
  function nextTime(): number {
    const taken = new Set(thread.all.value.map(({ createTimer }) => createTimer));
    let time = Date.now();
    while (taken.has(time)) time += 1;
    return time;
  }

  /** Sending a message again is safe: the service stores it once. */
  function transmit(message: Message): void {
    const { sessionIds, fromName, fromOpenid, toOpenid, toName, content, type, isRead, createTimer } =
      message;
    const frame = { sessionIds, fromName, fromOpenid, toOpenid, toName, content, type, isRead, createTimer };
    const { speechLen } = message.remarks;
    const remarks = speechLen ? { speechLen, showTrans: false } : undefined;
    const isTaken = socket.send(
      { ...frame, remarks, ...conversation.frameFields(message) },
      () => !!thread.find(message)?.id,
    );
    thread.change([message], () => ({ delivery: isTaken ? undefined : 'unsent' }));
    if (isTaken) onSent();
  }

  /** The line that has lost a message may be dead, so the message goes out over a new socket. */
  function resend(message: Message): unknown {
    if (isOnPhone(message))
      return mustBeLinked() && (message.type === messageType.voice ? uploadVoice : uploadPicture)(message);
    thread.change([message], () => ({ delivery: 'resent' }));
    return socket.reopen();
  }

  /** Puts a new message at the end of the chat, before it is sent. */
  function compose(type: number, content: string, remarks: Remarks = {}): Message {
    const { sessionIds, fromName, fromOpenid, toOpenid, toName } = conversation.session;
    const sides = { sessionIds, fromName, fromOpenid, toOpenid, toName };
    const message = { id: 0, ...sides, type, content, remarks, isRead: UNREAD, createTimer: nextTime() };
    thread.add(message);
    return message;
  }

  const send = (type: number, content: string) => transmit(compose(type, content));

  /** Gives a function that uploads the file of a message and then sends the message. */
  function useUpload(
    upload: (path: string, owner: string) => Promise<string>,
    words: Pick<ActionOptions, 'failed' | 'unconfirmed' | 'loading'>,
  ) {
    async function uploadAndSend(message: Message): Promise<void> {
      const { content: path, fromOpenid } = message;
      const content = await upload(path, fromOpenid).catch(async (failure: unknown) => {
        thread.change([message], () => ({ delivery: 'unsent' }));
        if (await exists(path)) throw failure;
      });
      // After the page has closed, the draft on the phone still names the file.
      if (!content || !scope?.active) return;
      thread.change([message], () => ({ content }));
      transmit({ ...message, content });
      await removeFile(path);
    }
    return useAction(uploadAndSend, { ...words, key: ({ createTimer }) => createTimer }).run;
  }

  const uploadVoice = useUpload((path, owner) => uploadToFolder(path, 'appAudio', owner), {
    failed: notSent.voice,
    unconfirmed: notSent.voice,
    loading: '发送中..',
  });
  const uploadPicture = useUpload(uploadImage, {
    failed: refusalText(notSent.picture),
    unconfirmed: notSent.picture,
    loading: '图片发送中',
  });

  /** The file stays on the phone until it has been uploaded, so a failed message can be sent again. */
  async function keep(path: string): Promise<string> {
    const kept = await keepFile(path).catch(() => path);
    if (kept !== path) await removeFile(path);
    return kept;
  }

  const sendRecording = async (path: string, speechLen: number) =>
    uploadVoice(compose(messageType.voice, await keep(path), { speechLen }));

  async function sendPicture(path: string): Promise<void> {
    // A large picture takes seconds to prepare, and the user may have left the chat meanwhile.
    if (!scope?.active) return void toast(notSent.picture);
    await uploadPicture(compose(messageType.picture, await keep(path)));
  }

  /** Takes away a message that was not sent. */
  async function giveUp(message: Message): Promise<void> {
    thread.remove(message);
    if (isOnPhone(message)) await removeFile(message.content);
  }

  const { run: revoke } = useAction(
    async (message: Message) => {
      if (Date.now() - message.createTimer > REVOKE_WITHIN)
        return void toast('该消息已经超过两分钟，无法撤回');
      if (!(await conversation.revoke(message))) return void toast('撤回失败', { icon: 'error' });
      thread.change([message], () => ({ isRead: REVOKED }));
      void toast('撤回成功', { icon: 'success' });
    },
    { failed: '撤回失败', icon: 'error', recheck: catchUp, key: ({ createTimer }) => createTimer },
  );

  const { run: loadEarlier } = useAction(
    async () => (thread.hasEarlier.value ? thread.loadEarlier() : void toast('没有更多消息了！')),
    { failed: '网络异常，请稍后重试', readOnly: true },
  );

  onShow(() => {
    isInFront = true;
    return markSeen();
  });
  onHide(() => (isInFront = false));
  onScopeDispose(() => (isInFront = false));

  // The page below asks what is unread as soon as it shows, so the marks must be stored before that.
  onBackPress(() => {
    const { all, isUnread, markRead } = thread;
    if (isLeaving || conversation.marksLive !== 'onLeaving' || !all.value.some(isUnread)) return false;
    isLeaving = true;
    const isWanted = beginNavigation();
    const timeLimit = pause(MARKS_WITHIN);
    void Promise.race([markRead(all.value), timeLimit]).then(() => isWanted() && leave());
    return true;
  });

  return {
    socket,
    thread,
    catchUp,
    loadEarlier,
    mustBeLinked,
    nextTime,
    see,
    send,
    sendRecording,
    sendPicture,
    giveUp,
    resend,
    revoke,
  };
}
