/** Places a floating element just below another one; further left, or higher, where the window ends. */
export function k7rPositionToElmt(oSourceElmt: HTMLElement, oTargetElmt: HTMLElement): void {
  const { clientWidth, clientHeight } = document.documentElement;
  const target = oTargetElmt.getBoundingClientRect();
  const { offsetWidth: width, offsetHeight: height } = oSourceElmt;
  const targetTop = target.top + scrollY;
  const windowBottom = clientHeight + scrollY;

  let top = targetTop + target.height + 20;
  let left = target.left + scrollX - 1;
  if (left + width > clientWidth && width < clientWidth) left = clientWidth - width;
  if (top + height > windowBottom && targetTop > height) top = windowBottom - 2 * height;
  Object.assign(oSourceElmt.style, { position: 'absolute', top: `${top}px`, left: `${left}px` });
}
