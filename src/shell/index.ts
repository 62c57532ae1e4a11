// What pages ask of the shell. The functions act on the shell that `createShell` made last.
import type { AppEvents, GlobalData, PageEntry } from './types';

export type { Address, AppEvents, GlobalData, PageEntry, Route } from './types';
export * from './hooks';

type Navigate = (url: string) => Promise<boolean>;

// Thin bodies until the stack is in place.
const refused = () => Promise.resolve(false);
const nothing = () => undefined;

/** Opens a declared page on top of the stack; false when it was refused. */
export const push: Navigate = refused;
/** Puts the page in the place of the one on top. */
export const redirect: Navigate = refused;
/** Ends every page and starts with this one. */
export const relaunch: Navigate = refused;
/** Brings a tab page to the front and ends the pushed pages. */
export const switchTab: Navigate = refused;
/** Goes back, one page when no number is given. */
export const back: (delta?: number) => Promise<boolean> = refused;
/** Goes back one page, else to the home tab. */
export const leave: () => Promise<boolean> = refused;

/** The pages on the stack, bottom to top. */
export const pages = (): PageEntry[] => [];
export const pageBelow = (): PageEntry | undefined => pages().at(-2);
export const findPage = (route: string): PageEntry | undefined =>
  pages().find((page) => page.route === route);
/** Lets the code of these pages load while nothing else goes on. */
export const expectPages: (...urls: string[]) => void = nothing;

export const setTitle: (title: string) => void = nothing;
export const showTabBar: () => void = nothing;
export const hideTabBar: () => void = nothing;
/** The red dot on a tab, by its place from 0. */
export const tabDot: (index: number, on: boolean) => void = nothing;
export const tabBadge: (index: number, text: string) => void = nothing;
export const closeSplash: () => void = nothing;
/** Scrolls the page on top; px from its top. */
export const scrollPage: (top: number) => void = nothing;

export const globalData: GlobalData = { netGatePassed: false };

/** Tells every open page that listens. */
export const emit: <Name extends keyof AppEvents>(name: Name, value: AppEvents[Name]) => void = nothing;
/** Listens until the returned function is called, or until the component that called this ends. */
export const on: <Name extends keyof AppEvents>(
  name: Name,
  listener: (value: AppEvents[Name]) => void,
) => () => void = () => nothing;
