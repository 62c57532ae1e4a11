/*
 * Records what `useDrawnItems` gives out while a real paged list loads its second page. Each entry
 * in `seen` joins the number of drawn items and the phase, so the order of the entries shows
 * whether the rows came in steps or at once.
 */
import { usePagedList, type PagedList } from '@/api/pages';
import { installStore, openStore } from '@/platform/storage';
import { render, waitFor } from '@testing-library/vue';
import { expect, it } from 'vitest';
import { defineComponent, watch } from 'vue';
import { useDrawnItems } from './useDrawnItems';

const size = 5;
const load = (page: number) =>
  Promise.resolve({ records: Array.from({ length: size }, (_, at) => page * size + at), pages: 2 });

it.each([
  { isLong: true, steps: ['5 loading', '7 loading', '9 loading', '10 complete'] },
  { isLong: false, steps: ['5 loading', '10 complete'] },
])('draws a further page in steps only in a long list (long: $isLong)', async ({ isLong, steps }) => {
  installStore(await openStore(crypto.randomUUID()));
  let list: PagedList<number> | undefined;
  const seen: string[] = [];
  const page = render(
    defineComponent(() => {
      const numbers = (list = usePagedList(load, { keyOf: (item) => item, size }));
      const { items, state } = useDrawnItems(
        () => numbers,
        () => isLong,
      );
      // With the post flush, changes made in the same tick are recorded as one entry.
      watch(
        () => `${items.value.length} ${state.value.phase}`,
        (drawn) => seen.push(drawn),
        { flush: 'post' },
      );
      return () => null;
    }),
  );

  await list?.open();
  await waitFor(() => expect(seen).toEqual(['5 partial']));
  await list?.more();
  await waitFor(() => expect(seen).toEqual(['5 partial', ...steps]));
  page.unmount();
});
