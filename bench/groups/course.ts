// A lesson: how long the student waits from the tap in the classroom until the film shows where they stopped.
import { signIn, type App } from '../../e2e/browser';
import { ms, type Group, type Row } from '../rows';
import { openSlowPhone } from '../slowPhone';

const classroom = '/pages/teach/classroomDetail/classroomDetail?id=201';
const resumeCard = 'button.resume';
const playing = '.player[data-phase="playing"]';

export default { title: 'In a classroom', measure } satisfies Group;

async function measure(app: App): Promise<Row[]> {
  const phone = await openSlowPhone([]);
  const { page } = phone;
  await signIn(phone, app);
  await page.evaluate((hash) => (location.hash = hash), classroom);
  await page.waitForSelector(resumeCard);
  await page.waitForTimeout(2000);
  const firstFrame = await phone.tap(resumeCard, playing);
  await phone.close();
  return [ms('from the tap to the first frame of the lesson', firstFrame, 1500)];
}
