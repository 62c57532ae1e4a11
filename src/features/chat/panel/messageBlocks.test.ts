/*
 * Checks which blocks `inBlocks` keeps as the same objects when messages are added at both ends.
 */
import { expect, it } from 'vitest';
import { readMessage, type Message } from '../conversations';
import { inBlocks } from './messageBlocks';

const keyOf = ({ id }: Message) => String(id);
const messages = Array.from({ length: 100 }, (_, id) => readMessage({ id, createTimer: id }));

it('replaces only the blocks that an earlier page or a new message touches', () => {
  // These blocks begin at 10, 35, 60 and 85. Afterwards the first has a message before it and the
  // last gains message 99, so only the middle two stay.
  const before = inBlocks(messages.slice(10, 99), keyOf);
  const after = inBlocks(messages, keyOf, before);
  expect(after.flatMap((block) => block.messages)).toEqual(messages);
  expect(after.map((block) => [block.timeBefore, before.includes(block)])).toEqual([
    [undefined, false],
    [9, false],
    [34, true],
    [59, true],
    [84, false],
  ]);
});
