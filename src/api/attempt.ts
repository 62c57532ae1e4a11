// The identity of a write that adds a record, such as a form for a new one.

export interface Attempt {
  /** The id of the attempt. A retry has the same one, so the service never adds a second record. */
  sessionId: string;
  /**
   * The author has said that these words correct the record that an earlier try has stored. Without that, the service
   * refuses other words than those.
   */
  corrects: boolean;
}

/** The attempt as a query, for requests whose body holds only the record. */
export const attemptQuery = ({ sessionId, corrects }: Attempt) =>
  `sessionId=${sessionId}&corrects=${corrects}`;
