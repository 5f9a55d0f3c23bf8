/** An element that the markup is known to hold. */
export function part<E extends Element>(root: ParentNode, selector: string, type: new () => E): E {
  const found = root.querySelector(selector);
  if (!(found instanceof type)) throw new TypeError(`No ${type.name} at ${selector}`);
  return found;
}
