// Wraps a staff page in the entry guard. `pages/pageCode.ts` does this for every staff page, so no page can forget it.
import { isRecord } from '@/api/read';
import type { Route } from '@/shell';
import { defineComponent, h, type Component } from 'vue';
import StaffEntry from './StaffEntry.vue';
import { keyOfPage } from './staffPages';

export function guardEntry(page: Component, { route, ownBar, title = '' }: Omit<Route, 'load'>): Component {
  return defineComponent((_props, { expose }) => {
    // Other pages reach the members that the guarded page exposes through this wrapper.
    let members: object = {};
    const keepMembers = (instance: unknown) => isRecord(instance) && (members = instance);
    expose(
      new Proxy(
        {},
        {
          has: (_, name) => name in members,
          get: (_, name): unknown => Reflect.get(members, name),
          set: (_, name, value) => Reflect.set(members, name, value),
        },
      ),
    );
    return () =>
      h(
        StaffEntry,
        { permission: keyOfPage(route), barTitle: ownBar ? title : undefined },
        { default: ({ owner }: { owner: string }) => h(page, { key: owner, ref: keepMembers }) },
      );
  });
}
