/*
 * Starts the journey through the pages with shard number 2, in a test file of its own.
 */
import { openEveryPage } from './journey';

openEveryPage(2);
