// What jsdom lacks, once for all tests.
import 'fake-indexeddb/auto';
