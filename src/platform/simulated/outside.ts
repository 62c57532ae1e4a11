import { h } from 'vue';
import { openScreen } from '../dialogs';
import OutsideApp from './OutsideApp.vue';

interface OutsideScreen {
  owner: string;
  title: string;
  details: string[];
  leaveText: string;
}

/** Leaves the app for another screen; resolves when the student comes back. */
export async function goOutside(screen: OutsideScreen): Promise<void> {
  await openScreen(`${screen.owner} ${screen.title}`, (answer) =>
    h(OutsideApp, { ...screen, onLeave: () => answer() }),
  );
}
