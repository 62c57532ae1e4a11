// Finds the corrections that this phone keeps because the teacher has not saved them.
import { list, number } from '@/api/read';
import { currentOwner } from '@/api/user';
import type { JobType } from '@/features/essays/job';
import { storage } from '@/platform/storage';
import { nested } from '@/utils/json';

const keptForm = 'qrv:form:';

interface UnsavedCorrection {
  type: JobType;
  job: { id: number };
  /** The number of the submission that was corrected. A student may have handed in a newer one since. */
  round: number;
}

export function unsavedCorrections(): UnsavedCorrection[] {
  return storage
    .keys()
    .filter((key) => key.startsWith(keptForm))
    .map((key) => list(nested(decodeURIComponent(key.slice(keptForm.length)))))
    .filter(([owner, form]) => owner === currentOwner() && form === 'correction')
    .map(([, , type, id, round]) => ({
      type: type === 'fine' ? 'fine' : 'simple',
      job: { id: number(id) },
      round: number(round),
    }));
}
