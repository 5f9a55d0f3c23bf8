import type { Change, PathOf } from './observe';

export type Resolve = () => void;
/** The loading view stays as it is: the user is to be told, and offered another try. A later `resolve` opens the full view. */
export type Reject = (reason?: unknown) => void;

/** A method that a component's rules name. It ends by calling one of the two, now or later. */
type Step = (resolve: Resolve, reject: Reject) => void;

export interface InitStep<Method extends string = string> {
  method: Method;
  /** The step is left out when this is false at the start. */
  condition?: () => boolean;
  /** Until `_init`, changes of data start no binding while the step runs. */
  preventRender?: boolean;
  /** False: `_init` and the full view don't wait for the step. */
  blocks?: boolean;
}

export interface DataBindingRule<Method extends string = string> {
  /** Started in this order, inside the write that changed the data. */
  methods: Method[];
  /** The redraw that the change causes waits until the methods have ended. */
  delayRefresh?: boolean;
  /** The methods start once the code that wrote the data has finished. */
  after?: boolean;
}

/**
 * The whole component, or the parts that these selectors name. A part that comes and goes stays in the template, with
 * `hidden`: when only one of the two views has it, everything is drawn again. Name no part that holds a native date
 * field: the phone's picker closes when its field is replaced.
 */
type UiBindingRule = true | string[];

interface Declaration<Data, Method extends string, Path extends string> {
  /** Markup by id, or ids of templates in the start page. */
  templates: Record<string, string> | string[];
  loadingTemplate?: string;
  initList?: InitStep<Method>[];
  /** By data path ("title", "rows.length"), or by a pattern of paths between slashes. */
  uiBindings?: { [P in Path]?: UiBindingRule };
  dataBindings?: { [P in Path]?: DataBindingRule<Method> };
  /** Values for the keys that the given record lacks; each component gets its own copy. */
  data?: Partial<Data>;
  /** With `hideLoadMask`: covers the page while steps and `delayRefresh` methods run. Otherwise nothing does. */
  showLoadMask?(): void;
  hideLoadMask?(): void;
}

type DataOf<C> = C extends { _data: infer Data } ? Data : object;

/** The names of a class's methods that take `resolve`. */
type StepOf<C> = {
  [K in keyof C]-?: C[K] extends (...args: infer A) => unknown
    ? A extends []
      ? never
      : C[K] extends Step
        ? K & string
        : never
    : never;
}[keyof C];

/**
 * What a component class declares. Write `const defaults: ComponentDefaults<DMThing> = …`, and the
 * checker knows the class's step methods and data keys.
 */
export type ComponentDefaults<C = unknown> = unknown extends C
  ? Declaration<object, string, string>
  : Declaration<DataOf<C>, StepOf<C>, PathOf<DataOf<C>> | `/${string}/`>;

const patterns = new Map<string, RegExp>();

/** Whether a rule's key speaks of this change. */
export function concerns(key: string, { path, value, oldValue }: Change): boolean {
  if (key.length > 1 && key.startsWith('/') && key.endsWith('/')) {
    const pattern = patterns.get(key) ?? new RegExp(key.slice(1, -1));
    patterns.set(key, pattern);
    return pattern.test(path);
  }
  if (key === path) return true;
  // A record above it was replaced: what counts is whether this value is another one now.
  if (!key.startsWith(`${path}.`)) return false;
  const rest = key.slice(path.length + 1).split('.');
  return !Object.is(memberAt(value, rest), memberAt(oldValue, rest));
}

function memberAt(value: unknown, path: string[]): unknown {
  return path.reduce<unknown>(
    (holder, key) => (typeof holder === 'object' && holder !== null ? Reflect.get(holder, key) : undefined),
    value,
  );
}
