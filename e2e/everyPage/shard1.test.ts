/*
 * Starts the journey with shard number 1; the other shard files differ only in this number.
 */
import { openEveryPage } from './journey';

openEveryPage(1);
