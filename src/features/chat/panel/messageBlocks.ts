// Splits a chat's messages into blocks. Vue and the browser skip a block that has not changed as a whole, so a new
// message, an earlier page and scrolling cost little even in a chat with thousands of messages.
import type { ShownMessage } from './conversation';

const BLOCK_SIZE = 25;

export interface Block {
  key: string;
  messages: ShownMessage[];
  /** The `createTimer` of the message before the block. */
  timeBefore: number | undefined;
}

const isSame = (a: Block, b: Block) =>
  a.timeBefore === b.timeBefore &&
  a.messages.length === b.messages.length &&
  a.messages.every((message, place) => message === b.messages[place]);

/**
 * A message that began one of the `old` blocks begins a block again, so earlier pages do not shift the others. A block
 * that has not changed is returned as the same object.
 */
export function inBlocks(
  messages: ShownMessage[],
  keyOf: (message: ShownMessage) => string,
  old: Block[] = [],
): Block[] {
  const oldByKey = new Map(old.map((block) => [block.key, block]));
  const blocks: Block[] = [];
  for (const message of messages) {
    const key = keyOf(message);
    const last = blocks.at(-1);
    if (last && last.messages.length < BLOCK_SIZE && !oldByKey.has(key)) last.messages.push(message);
    else blocks.push({ key, messages: [message], timeBefore: last?.messages.at(-1)?.createTimer });
  }
  return blocks.map((block) => {
    const known = oldByKey.get(block.key);
    return known && isSame(known, block) ? known : block;
  });
}
