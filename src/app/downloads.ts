// The downloaded courses, until there are any: their database is closed, and nothing waits to be downloaded.

export const isOpen = (): boolean => false;

/** Resolves with whether the database is open now. */
export const openSqlite = (): Promise<boolean> => Promise.resolve(false);

export const restoreDownloadTasks = (): void => undefined;
