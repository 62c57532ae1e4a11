/** No vendor is connected: every video, recording and live room shows the film that `art/film.mjs` draws. */
export const sampleFilm = '/static/sample/lesson.mp4';
