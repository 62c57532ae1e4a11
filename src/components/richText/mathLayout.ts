// Shrinks each atom of a formula that is wider than the text it stands in.

const watched = new Set<Element>();
const due = new Set<Element>();
const fittedTo = new WeakMap<Element, number>();
let observer: ResizeObserver | undefined;

/** The zoom at which an atom just fits; empty when it fits as it is. */
function zoomFor(atomWidth: number, innerWidth: number): string {
  const available = innerWidth - 2;
  return available > 0 && atomWidth > available ? String(available / atomWidth) : '';
}

/** All measurements are taken together, between the style changes, so that the browser lays out the page only once. */
function fit(): void {
  const atoms = Array.from(due, (container) =>
    Array.from(container.querySelectorAll<HTMLElement>('.formula-atom'), (atom) => ({ atom, container })),
  ).flat();
  for (const { atom } of atoms) if (atom.style.zoom) atom.style.zoom = '';
  for (const container of due) fittedTo.set(container, container.clientWidth);
  due.clear();
  const zooms = atoms.map(({ atom, container }) => zoomFor(atom.offsetWidth, fittedTo.get(container) ?? 0));
  atoms.forEach(({ atom }, index) => {
    const zoom = zooms[index];
    if (zoom) atom.style.zoom = zoom;
  });
}

/** Schedules at most one pass in each frame, however many containers ask for it. */
function schedule(containers: Iterable<Element>): void {
  const isPending = due.size > 0;
  for (const container of containers) due.add(container);
  if (!isPending && due.size > 0) requestAnimationFrame(fit);
}

function install(): ResizeObserver {
  document.fonts.addEventListener('loadingdone', () => schedule(watched));
  // Fitting changes a container's height, so only a change of width triggers another pass.
  return new ResizeObserver((entries) =>
    schedule(
      entries.map(({ target }) => target).filter((target) => target.clientWidth !== fittedTo.get(target)),
    ),
  );
}

/** Fits the formulas in this element in the next frame, then whenever its width or the fonts change. */
export function mathLayout(container: Element): () => void {
  observer ??= install();
  observer.observe(container);
  watched.add(container);
  schedule([container]);
  return () => {
    observer?.unobserve(container);
    watched.delete(container);
  };
}
