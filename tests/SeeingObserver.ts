/**
 * Everything on a page is in view, as on a very high screen. The comment bar, for example, shows only beside the comments:
 * `vi.stubGlobal('IntersectionObserver', SeeingObserver)`.
 */
export class SeeingObserver {
  constructor(private readonly see: (entries: object[]) => void) {}
  observe = (target: Element) =>
    this.see([{ target, isIntersecting: true, boundingClientRect: target.getBoundingClientRect() }]);
  unobserve = () => undefined;
  disconnect = () => undefined;
}
