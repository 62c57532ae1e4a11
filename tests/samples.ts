// Each test has a service with a database of its own. Making the samples of what students have answered takes a second,
// and they depend on nothing but the service's time. So they are made once for each time at which tests of a worker begin.
import { answers, practices } from '@server/exam/study/studyData';
import type { Kind, Stored } from '@server/records';

function rememberSamples<T extends Stored>(which: Kind<T>): void {
  const { samples } = which;
  const made = new Map<number, T[]>();
  which.samples = (now, store) => {
    const known = made.get(now.getTime()) ?? samples(now, store);
    made.set(now.getTime(), known);
    return known;
  };
}

rememberSamples(practices);
rememberSamples(answers);
