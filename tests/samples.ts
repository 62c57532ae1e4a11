// Each test has a service with a database of its own. Making the samples of what students have answered takes a second,
// and they depend on nothing but the service's time. So they are made once for each minute in which tests of a worker begin.
import { answers, practices } from '@server/exam/study/studyData';
import type { Kind, Stored } from '@server/records';

function rememberSamples<T extends Stored>(which: Kind<T>): void {
  const { samples } = which;
  const made = new Map<number, T[]>();
  which.samples = (now, store) => {
    const minute = Math.floor(now.getTime() / 60_000);
    const known = made.get(minute) ?? samples(new Date(60_000 * minute), store);
    made.set(minute, known);
    return known;
  };
}

rememberSamples(practices);
rememberSamples(answers);
