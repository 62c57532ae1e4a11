// Moved to the catalogue. Tests of the app still import it from here.
export * from '../../catalogue/exams/papers';
