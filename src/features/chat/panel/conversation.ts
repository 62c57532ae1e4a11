// What a page hands to `ChatPanel`: one conversation, the requests of its kind, and what the page adds to the panel.
import type { PageResult } from '@/api/pages';
import type { Message, Session } from '../conversations';

export interface Conversation {
  /** The signed-in account is the "from" side. */
  session: Session;
  /** The socket's address, without the account id at its end. */
  socketRoot: string;
  /** The fields that this kind of conversation adds to a message that is sent. */
  frameFields: (message: Message) => object;
  /** Page 1 holds the newest messages. */
  page: (number: number) => Promise<PageResult<Message>>;
  /** Receives unread messages to the reader, oldest first. */
  markRead: (unread: Message[]) => Promise<unknown>;
  revoke: (message: Message) => Promise<boolean>;
  /** When a message that came over the socket is marked as read. Those from the history are always marked at once. */
  marksLive: 'atOnce' | 'onLeaving' | 'never';
  /** Gives the key of a message that is not identified by its time and sender. */
  specialKey?: (message: Message) => string | undefined;
}

/** A message with what only this phone knows about it. */
export interface ShownMessage extends Message {
  /**
   * Set on an own message: "unconfirmed" when the socket broke before the service confirmed it, "unsent" when it is known
   * to be lost, and "resent" when it waits for a new socket.
   */
  delivery?: 'unconfirmed' | 'unsent' | 'resent';
  /** Set on a message that has come in below the part that the reader has on the screen. It is not read until then. */
  isNew?: boolean;
  /** The text that was recognised in a recording, and whether it is shown. */
  transformResult?: string;
  showTrans?: boolean;
}
