// The phone's disk: IndexedDB in memory. Its work is counted, so that `openApp` can wait until a file is written, read
// or deleted.
import 'fake-indexeddb/auto';

/** How many operations are running, and how many have ended. */
export const diskWork = { running: 0, ended: 0 };

function count<Operation extends EventTarget>(operation: Operation, ...ends: string[]): Operation {
  diskWork.running += 1;
  for (const end of ends) {
    operation.addEventListener(end, () => {
      diskWork.running -= 1;
      diskWork.ended += 1;
    });
  }
  return operation;
}

const open = indexedDB.open.bind(indexedDB);
indexedDB.open = (...given) => {
  const opening = count(open(...given), 'success', 'error');
  opening.addEventListener('success', () => {
    const database = opening.result;
    const transaction = database.transaction.bind(database);
    database.transaction = (...asked) => count(transaction(...asked), 'complete', 'abort');
  });
  return opening;
};
