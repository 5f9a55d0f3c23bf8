import type { DAXELMobile } from '../app/DAXELMobile';
import type { Stop } from '../phone';
import { monitoring } from '../start';
import { keepOpen } from '../ui';
import { Children, type Place } from './Children';
import { type ComponentDefaults, concerns, type InitStep, type Reject } from './ComponentDefaults';
import { tellConnected, whenInDocument } from './inDocument';
import { loadingSpinner } from './loadingViews';
import { adopt, type Change, copyOf, observable, rawOf, watch } from './observe';
import { own } from './own';
import { keepFocus, markComponent, matchParts } from './parts';
import { renderTemplate, type TemplateComponent, templateComponents } from './Template';

export type AnyComponent = ComponentBase<object>;
/** What stands in place of a class's defaults, and what else the class lets its creator choose. */
export type ComponentOptions<Own extends object = object> = Partial<ComponentDefaults> & Partial<Own>;

/** What waits to be drawn again: everything, or the parts that these selectors name. */
type Redraw = true | Set<string>;

/**
 * What every screen element derives from: a data record, the view drawn from it, and the rules by
 * which a change of the data runs methods and redraws.
 *
 * Life: construction starts nothing. `init()` starts the steps of `initList`; when those that block
 * have resolved, `_init` runs and the full view takes the place of the loading view. `destroy()` ends
 * all that the component started, and nothing that comes later reaches it.
 */
export abstract class ComponentBase<D extends object = object, Own extends object = object> {
  readonly parent: DAXELMobile;
  readonly className: string;
  readonly options: ComponentOptions<Own>;
  /** Markup by id. */
  templates: Readonly<Record<string, string>>;
  /** The creator's own record, with the defaults for what it lacks. Writes run the bindings. */
  readonly data: D;
  /** The same record; writes go unnoticed. */
  readonly _data: D;
  state: 'new' | 'running' | 'done' | 'failed' = 'new';

  readonly #defaults: ComponentDefaults;
  readonly #children = new Children<AnyComponent>();
  #owner: AnyComponent | undefined;
  #element: HTMLElement | undefined;
  #view: 'none' | 'loading' | 'full' = 'none';
  /** Whether anyone has asked for the view. */
  #wanted = false;
  #initialised = false;
  #rendering: Redraw | undefined;
  #isMakingChildren = false;
  /** What children have written meanwhile. */
  #unheard: Change[] = [];
  #pending: Redraw | undefined;
  #silentSteps = new Set<InitStep>();
  #quiet = 0;
  #running = 0;
  #masks = 0;
  #failure: unknown;
  #waiting: { resolve: () => void; reject: Reject }[] = [];
  #announcing = false;
  #ended = false;
  #controller: AbortController | undefined;
  #stopWatch: () => void;
  #stopWaitingForDocument: (() => void) | undefined;

  constructor(
    className: string,
    defaults: ComponentDefaults,
    parent: DAXELMobile,
    data?: Partial<D> | null,
    options?: ComponentOptions<Own> | null,
  ) {
    this.className = className;
    this.parent = parent;
    this.options = options ?? {};
    this.#defaults = { ...defaults, ...options };
    const { templates } = this.#defaults;
    this.templates = Array.isArray(templates)
      ? Object.fromEntries(templates.map(id => [id, parent._getTemplate(id)]))
      : templates;

    const record: Partial<D> = rawOf(data ?? {});
    complete<D>(record, this.#defaults.data ?? {});
    this._data = record;
    this.data = observable(record);
    this.#stopWatch = watch<object>(record, changes => changes.forEach(this.#hear, this), { first: true });
    monitoring.setCustomAttribute('dm_component', className);
  }

  /** The component's element as it stands now; an empty one before the first drawing. */
  get jqDom(): HTMLElement {
    this.#element ??= document.createElement('div');
    return this.#element;
  }

  /** Aborted by `destroy()`. Give it to listeners, requests and watchers. */
  get signal(): AbortSignal {
    this.#controller ??= new AbortController();
    if (this.#ended) this.#controller.abort();
    return this.#controller.signal;
  }

  /** Builds the element from the templates and the data, and wires it. With `parts`, only what these selectors name is used. */
  protected abstract _render(parts?: readonly string[]): HTMLElement;
  /** Once, when the blocking steps have resolved. */
  protected _init?(): void;
  protected _renderLoading?(): HTMLElement;
  /** After the children have been put into a new element. */
  protected _renderFinalize?(element: HTMLElement): void;
  protected _afterRender?(element: HTMLElement): void;
  /** Once for each new full element, when it stands in the document. */
  protected _afterInDocument?(): void;
  protected _destroy?(): void;

  /**
   * After a redraw; the new element or parts already stand in the old one's place. A page takes the old
   * one's place in the history too. A class that says how the page is left does so here:
   * `this.parent.replaceWith(oldElement, this.jqDom, fnGoBack, true)`.
   */
  protected _postRefresh(full: boolean, oldElement: HTMLElement): void {
    if (full && oldElement.matches('.ui-page') && this.jqDom.matches('.ui-page')) {
      this.parent.replaceWith(oldElement, this.jqDom);
    }
  }

  showLoadMask(): void {
    this.#defaults.showLoadMask?.();
  }

  hideLoadMask(): void {
    this.#defaults.hideLoadMask?.();
  }

  /** Starts the steps. The last line of a constructor, unless the first `render()` shall do it. */
  init(): void {
    if (this.state !== 'new' || this.#ended) return;
    this.state = 'running';
    const steps = (this.#defaults.initList ?? []).filter(step => step.condition?.() ?? true);
    const blocking = new Set(steps.filter(step => step.blocks !== false));
    for (const step of steps) if (step.preventRender) this.#silentSteps.add(step);
    let areStarted = false;
    for (const step of steps) {
      this.#run(
        step.method,
        () => {
          this.#silentSteps.delete(step);
          if (blocking.delete(step) && blocking.size === 0 && areStarted) this.#initialise();
        },
        reason => {
          if (blocking.has(step)) this.#fail(reason);
          else this.#silentSteps.delete(step);
        },
        { masked: true },
      );
    }
    areStarted = true;
    if (blocking.size === 0) this.#initialise();
  }

  /** The element to put on screen: the loading view until initialisation is done, then a full view drawn afresh. */
  render(): HTMLElement {
    if (this.#ended) return this.jqDom;
    if (!this.#wanted && !this.#owner) {
      this.own(own(this.parent.session.signal, () => this.destroy()));
    }
    this.#wanted = true;
    this.init();
    if (!this.#initialised) {
      if (this.#view === 'none') this.#renderLoading();
    } else if (this.#view === 'loading') {
      this.#redraw(true);
    } else {
      this.#attempt(() => this.#draw());
      this.#announce();
    }
    return this.jqDom;
  }

  /** Has it drawn again, or these parts of it, where no rule of `uiBindings` would: on a new day, after a discard. */
  redraw(...parts: string[]): void {
    this.#queue(parts.length === 0 || new Set(parts));
  }

  /** Draws what waits to be drawn, now. */
  flush(): void {
    const redraw = this.#pending;
    if (redraw && !this.#ended && !this.#rendering) this.#redraw(redraw);
  }

  destroy(): void {
    if (this.#ended) return;
    this.#end();
    this.#leave();
    this.#element?.remove();
  }

  /** Nothing is running, and the view, if anyone asked for it, shows the data as it is. */
  isReady(): boolean {
    return (
      this.state === 'done' &&
      this.#running === 0 &&
      (!this.#wanted || (this.#view === 'full' && !this.#pending)) &&
      this.#children.placed.every(
        child => child.state === 'new' || child.state === 'failed' || child.isReady(),
      )
    );
  }

  /** Starts the component if nobody has. Rejects when it fails or is destroyed first. */
  whenReady(): Promise<void> {
    queueMicrotask(() => this.init()); // a constructor that asks for it ends first
    return new Promise((resolve, reject) => {
      this.#waiting.push({ resolve, reject });
      this.#announce();
    });
  }

  /** Writes of its own data that start no data binding of this component. */
  quietly(write: () => void): void {
    this.#quiet++;
    try {
      write();
    } finally {
      this.#quiet--;
    }
  }

  /** `stop` ends what this component has started, when the component ends or has ended already. */
  own(stop: Stop): void {
    own(this.signal, stop);
  }

  /** Calls `fn` later, unless the component or the session is gone by then. */
  timeout(fn: () => void, milliseconds: number): Stop {
    const { signal } = this.parent.session;
    const timer = setTimeout(() => {
      stop();
      if (!signal.aborted) fn();
    }, milliseconds);
    const stop = own(this.signal, () => clearTimeout(timer));
    return stop;
  }

  /**
   * The child's element takes the place of the tag at every drawing: "voice-button", "fishbone[component_id='7']". While
   * the template lacks the tag, the child waits unseen.
   */
  registerChild(child: AnyComponent, slot: string): void;
  /** The children join the list in this order. A custom tag gives way to them; another element (`tbody[data-rows]`) holds them. */
  registerChild(children: { comp: AnyComponent; tagName?: string }[], listSlot: string): void;
  registerChild(child: AnyComponent | { comp: AnyComponent }[], slot: string): void {
    const inList = Array.isArray(child);
    for (const comp of inList ? child.map(({ comp }) => comp) : [child]) this.#place(comp, { slot, inList });
  }

  /**
   * For a child that comes and goes, such as a section with what was typed in it: while `fillSlot` leaves it out it
   * waits unseen, as it was, and lives until `destroy()` or the end of its owner.
   */
  keepChild<C extends AnyComponent>(child: C): C {
    child.#leave();
    child.#owner = this;
    this.#children.kept.add(child);
    return child;
  }

  /**
   * For `_render`: replaces the children of a slot, when and only when the slot is drawn this time.
   * The rows of a part that stays on screen thus keep their life. So do former children that `build`
   * returns again: they move to the new view as they are. Others end, unless `keepChild` has them.
   */
  fillSlot<C extends AnyComponent>(
    element: HTMLElement,
    slot: string,
    build: (former: C[]) => C | C[],
  ): void {
    const former = this.#children.at(slot) as C[]; // from the same function, an earlier time
    const place = element.querySelector(slot);
    const where = place ?? former[0]?.jqDom;
    const parts = this.#rendering;
    if (parts instanceof Set && ![...parts].some(part => where?.closest(part))) return;
    const built = place ? this.#makeChildren(() => build([...former])) : []; // it may strike those it has found
    const inList = Array.isArray(built);
    const children = inList ? built : [built];
    const staying = new Set(children);
    const { kept } = this.#children;
    this.#children.takeOff(...former);
    for (const child of former) if (!staying.has(child) && !kept.has(child)) child.#end();
    for (const child of children) this.#place(child, { slot, inList, stays: child.#view !== 'none' });
  }

  /** Visits the children, last registered first. `remove(false)` leaves the child alive; false as answer ends the visit. */
  eachChildComponent(
    visit: (child: AnyComponent, place: string, remove: (destroy?: boolean) => void) => unknown,
  ): void {
    for (const { child, slot } of this.#children.places.toReversed()) {
      const remove = (destroy = true) => {
        child.#leave();
        if (destroy) child.destroy();
      };
      if (visit(child, slot, remove) === false) return;
    }
  }

  /** For this component alone; a template of the same id gives way. */
  addTemplate(id: string, template: string): void {
    this.templates = { ...this.templates, [id]: template };
  }

  getTemplateComponents(id: string): TemplateComponent[] {
    return templateComponents(this.#template(id));
  }

  /** The element of one of the component's templates, filled with `view`. */
  renderTemplate(id: string, view: object = {}): HTMLElement {
    return renderTemplate(this.#template(id), view).toElement();
  }

  #place(child: AnyComponent, place: Omit<Place<AnyComponent>, 'child'>): void {
    if (this.#children.kept.has(child)) this.#children.takeOff(child);
    else child.#leave();
    child.#owner = this;
    this.#children.add({ child, ...place });
  }

  #template(id: string): string {
    const template = this.templates[id];
    if (template === undefined) throw new Error(`${this.className} has no template ${id}`);
    return template;
  }

  #renderLoading(): void {
    const { loadingTemplate = loadingSpinner } = this.#defaults;
    const element = this._renderLoading?.() ?? renderTemplate(loadingTemplate).toElement();
    element.querySelector('.k7r-dm-loading-back')?.addEventListener('click', () => {
      this.parent.goBack();
      this.destroy();
    });
    markComponent(element, this);
    this.#element = element;
    this.#view = 'loading';
  }

  /** Runs a step method. A `resolve` after a `reject` counts: a retry has healed it. */
  #run(
    method: string,
    resolved: () => void,
    rejected: Reject,
    { masked = false, after = false }: { masked?: boolean; after?: boolean },
  ): void {
    if (this.#ended) return;
    let phase: 'running' | 'rejected' | 'resolved' = 'running';
    const end = (next: typeof phase, tell: () => void) => {
      if (this.#ended || phase === 'resolved' || phase === next) return;
      if (phase === 'running') {
        this.#running--;
        if (masked && --this.#masks === 0) this.hideLoadMask();
      }
      phase = next;
      tell();
      this.#announce();
    };
    const resolve = () => end('resolved', resolved);
    const reject: Reject = reason => end('rejected', () => rejected(reason));
    const start = async () => {
      if (this.#ended) return;
      try {
        const step: unknown = Reflect.get(this, method);
        if (typeof step !== 'function') throw new TypeError(`${this.className} has no method ${method}`);
        await Reflect.apply(step, this, [resolve, reject]);
      } catch (error) {
        reportError(error);
        reject(error);
      }
    };
    this.#running++;
    if (masked && this.#masks++ === 0) this.showLoadMask();
    if (after) queueMicrotask(start);
    else start();
  }

  #initialise(): void {
    if (this.#ended) return;
    this.#attempt(() => {
      this._init?.();
      this.#initialised = true;
    });
    if (this.#wanted) this.#queue(true);
    this.#announce();
  }

  #makeChildren<T>(build: () => T): T {
    this.#isMakingChildren = true;
    try {
      return build();
    } finally {
      this.#isMakingChildren = false;
    }
  }

  #hear(change: Change): void {
    if (this.#rendering) {
      // A child may start, and so write what it shares with its owner, while the view around it is built.
      if (this.#isMakingChildren || change.path.includes('.')) this.#unheard.push(change);
      else console.error(`${this.className} changes its own ${change.path} while it renders`);
      return;
    }
    // Once the view can be seen, what its user changes is followed, whatever still loads.
    if (this.state === 'new' || (this.#silentSteps.size > 0 && !this.#initialised)) return;

    const { uiBindings = {}, dataBindings = {} } = this.#defaults;
    const redraws = Object.entries(uiBindings).flatMap(([key, rule]) =>
      rule && concerns(key, change) ? [rule] : [],
    );
    const draw = () => {
      for (const rule of redraws) this.#queue(rule === true || new Set(rule));
    };
    const runs = Object.entries(this.#quiet ? {} : dataBindings).flatMap(([key, rule]) =>
      rule && concerns(key, change) ? rule.methods.map(method => ({ ...rule, method })) : [],
    );
    const awaited = new Set(runs.filter(run => run.delayRefresh));
    if (awaited.size === 0) draw();
    for (const run of runs) {
      const settled = () => {
        awaited.delete(run);
        if (run.delayRefresh && awaited.size === 0) draw();
      };
      this.#run(run.method, settled, settled, { masked: run.delayRefresh, after: run.after });
    }
  }

  #queue(redraw: Redraw): void {
    if (!this.#wanted || !this.#initialised || this.#ended) return;
    if (!this.#pending) queueMicrotask(() => this.flush());
    this.#pending =
      redraw === true || this.#pending === true ? true : new Set([...(this.#pending ?? []), ...redraw]);
  }

  #redraw(redraw: Redraw): void {
    const old = this.jqDom;
    this.#pending = undefined;
    const returnFocus = keepFocus(old);
    this.#attempt(() => {
      const full = redraw === true || !this.#swapParts(redraw);
      if (full) {
        this.#draw();
        old.replaceWith(this.jqDom);
      }
      this._postRefresh(full, old);
      returnFocus(); // a new page can be seen only now
    });
    tellConnected();
    this.#announce();
  }

  #draw(): void {
    this.#pending = undefined;
    const element = this.#build();
    if (this.#view === 'full') keepOpen(this.jqDom, element);
    this.#children.drawInto(element);
    this.#element = element;
    this.#view = 'full';
    markComponent(element, this);
    this.#stopWaitingForDocument?.();
    if (this._afterInDocument) {
      this.#stopWaitingForDocument = whenInDocument(element, () => this._afterInDocument?.());
    }
    this._renderFinalize?.(element);
    this._afterRender?.(element);
  }

  /** False when the parts can't be swapped: then only a full redraw is right. */
  #swapParts(selectors: Set<string>): boolean {
    if (this.#view !== 'full') return false;
    const fresh = this.#build(selectors);
    const pairs = matchParts(this.jqDom, fresh, selectors);
    if (!pairs) return false;
    keepOpen(this.jqDom, fresh);
    this.#children.drawInto(
      fresh,
      pairs.map(([, next]) => next),
    );
    this._renderFinalize?.(fresh);
    this._afterRender?.(fresh);
    for (const [part, next] of pairs) part.replaceWith(next);
    return true;
  }

  #build(parts?: Set<string>): HTMLElement {
    this.#rendering = parts ?? true;
    adopt(this._data);
    try {
      return this._render(parts && [...parts]);
    } finally {
      this.#rendering = undefined;
      this.#hearLate();
    }
  }

  #hearLate(): void {
    const changes = this.#unheard.splice(0);
    if (changes.length === 0) return;
    this.#running++;
    queueMicrotask(() => {
      this.#running--;
      changes.forEach(this.#hear, this);
      this.#announce();
    });
  }

  /** A component that can't be drawn keeps the view it had, and harms none around it. */
  #attempt(work: () => void): void {
    try {
      work();
      this.state = 'done';
    } catch (error) {
      reportError(error);
      this.#fail(error);
    }
  }

  #fail(reason: unknown): void {
    this.state = 'failed';
    this.#failure = reason;
    this.#announce();
  }

  /** Has those who wait for this component, or for one around it, told when the running code has ended. */
  #announce(): void {
    if (this.#waiting.length > 0 && !this.#announcing) {
      this.#announcing = true;
      queueMicrotask(() => this.#tellWaiting());
    }
    const owner = this.#owner;
    if (owner) owner.#announce();
  }

  #tellWaiting(): void {
    this.#announcing = false;
    if (!this.#ended && this.state !== 'failed' && !this.isReady()) return;
    const reason = this.#ended ? new DOMException(`${this.className} is gone`, 'AbortError') : this.#failure;
    for (const { resolve, reject } of this.#waiting.splice(0)) {
      if (this.#ended || this.state === 'failed') reject(reason);
      else resolve();
    }
  }

  #leave(): void {
    const owner = this.#owner;
    if (!owner) return;
    this.#owner = undefined;
    owner.#children.remove(this);
    owner.#announce();
  }

  #end(): void {
    if (this.#ended) return;
    this.#ended = true;
    try {
      if (this.#masks > 0) this.hideLoadMask();
      this._destroy?.();
    } catch (error) {
      reportError(error);
    }
    for (const child of this.#children.all) child.#end();
    this.#stopWatch();
    this.#stopWaitingForDocument?.();
    this.#controller?.abort();
    this.#announce();
  }
}

/** Gives a record its own copies of the defaults that it lacks. */
function complete<D extends object>(record: Partial<D>, defaults: object): asserts record is D {
  for (const [key, value] of Object.entries(defaults)) {
    if (Reflect.get(record, key) === undefined) Reflect.set(record, key, copyOf(value));
  }
}
