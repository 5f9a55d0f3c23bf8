interface Drawable {
  readonly jqDom: HTMLElement;
  render(): HTMLElement;
}

export interface Place<C> {
  child: C;
  /** A tag of the template, or a tag narrowed by an attribute. */
  slot: string;
  inList: boolean;
  /** It is drawn already, and moves into a new view as it is. */
  stays?: boolean;
}

/** The children of a component and where they stand in its template. */
export class Children<C extends Drawable> {
  /** In the order of their registration. */
  places: Place<C>[] = [];
  /** They outlive the drawings that leave them out. */
  readonly kept = new Set<C>();

  get placed(): C[] {
    return this.places.map(({ child }) => child);
  }

  get all(): Set<C> {
    return new Set([...this.placed, ...this.kept]);
  }

  at(slot: string): C[] {
    return this.places.filter(place => place.slot === slot).map(({ child }) => child);
  }

  add(place: Place<C>): void {
    this.places.push(place);
  }

  takeOff(...children: C[]): void {
    const leaving = new Set(children);
    this.places = this.places.filter(({ child }) => !leaving.has(child));
  }

  remove(child: C): void {
    this.takeOff(child);
    this.kept.delete(child);
  }

  /** Draws each child at its place in a new element; given parts of it, only those that stand in one. */
  drawInto(element: HTMLElement, parts: Element[] = [element]): void {
    const free = new Map<string, Element[]>();
    // All places are found first: a child's own markup may hold the same tags.
    const found = this.places.flatMap(({ child, slot, inList, stays }) => {
      const tags = free.get(slot) ?? [...element.querySelectorAll(slot)];
      free.set(slot, tags);
      const tag = inList ? tags[0] : tags.shift();
      return tag && parts.some(part => part.contains(tag)) ? [{ child, tag, inList, stays }] : [];
    });
    const lists = new Map<Element, HTMLElement[]>();
    for (const { child, tag, inList, stays } of found) {
      const drawn = stays ? child.jqDom : child.render();
      if (!inList) tag.replaceWith(drawn);
      else if (!lists.get(tag)?.push(drawn)) lists.set(tag, [drawn]);
    }
    for (const [tag, rows] of lists) {
      if (tag.localName.includes('-')) tag.replaceWith(...rows);
      else tag.append(...rows);
    }
  }
}
