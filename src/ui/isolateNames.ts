const letter = '[\\u0590-\\u08ff\\ufb1d-\\ufdff\\ufe70-\\ufefc]';
/** Words written from right to left, with what stands between them. */
const words = new RegExp(`${letter}+(?:[\\s\\d,.'’-]*${letter}+)*`, 'g');
const anyLetter = new RegExp(letter);

export function hasNamesFromRight(html: string): boolean {
  return anyLetter.test(html);
}

/** Arabic and Hebrew names would turn round the numbers that stand beside them: each gets a `<bdi>` of its own. */
export function isolateNames(fragment: DocumentFragment): DocumentFragment {
  const texts = document.createTreeWalker(fragment, NodeFilter.SHOW_TEXT);
  const found: Text[] = [];
  while (texts.nextNode()) found.push(texts.currentNode as Text);
  for (const text of found) {
    const { parentElement: parent, data } = text;
    // A field has no elements within, and neither has a drawing.
    if (parent && (parent.matches('textarea, option, title, style, bdi') || !(parent instanceof HTMLElement)))
      continue;
    const parts: (string | Node)[] = [];
    let end = 0;
    for (const { 0: name, index } of data.matchAll(words)) {
      const isolated = document.createElement('bdi');
      isolated.textContent = name;
      parts.push(data.slice(end, index), isolated);
      end = index + name.length;
    }
    if (end > 0) text.replaceWith(...parts, data.slice(end));
  }
  return fragment;
}
