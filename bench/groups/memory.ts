// What the app still holds after a page was opened and left again and again.
import type { App } from '../../e2e/browser';
import { backButton, lists, nextPage, openHome, searchButton } from '../home';
import { counted, kB, type Group, type Row } from '../rows';

const visits = 20;

export default { title: `After ${visits} visits of a page`, measure, runs: 1 } satisfies Group;

async function measure({ address }: App): Promise<Row[]> {
  // The JIT compiler is off, because the code that it compiles over time would count as a leak.
  const phone = await openHome(address, ['--js-flags=--jitless']);
  await phone.painted(lists);
  const visitAll = async () => {
    for (let time = 0; time < visits; time += 1) {
      await phone.tap(searchButton, nextPage);
      await phone.page.tap(backButton);
    }
    return phone.held();
  };
  // The first visits fill what is kept on purpose, by the app and by the browser.
  const before = await visitAll();
  const after = await visitAll();
  await phone.close();
  return [
    kB('memory kept', after.bytes - before.bytes, 200),
    counted('elements kept', after.nodes - before.nodes, 0),
  ];
}
