// Moved to the catalogue. The study supervisor still imports it from here.
export * from '../catalogue/classmates';
