/*
 * Starts the journey through the pages with shard number 4, the highest that a shard file passes.
 */
import { openEveryPage } from './journey';

openEveryPage(4);
