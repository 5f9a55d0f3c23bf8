let count = 0;

/**
 * Lets a site's own style sheet hold for its report: for `report` and what stands in it, and for nothing else. The
 * style goes with the element. What the sheet says of the page (`body`) holds for the report itself.
 */
export function styleReport(report: HTMLElement, css: string): void {
  const scope = `[data-report="${++count}"]`;
  report.dataset.report = String(count);
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(css);
  const style = document.createElement('style');
  style.textContent = `${scope}{contain:content}${write(sheet.cssRules, scope)}`;
  report.append(style);
}

/** What has no place in a report, such as imports, is left out. */
function write(rules: CSSRuleList, scope: string): string {
  return [...rules]
    .map(rule => {
      if (rule instanceof CSSStyleRule)
        return `${partsOf(rule.selectorText).map(selector => within(selector, scope))}{${rule.style.cssText}}`;
      if (rule instanceof CSSMediaRule) return `@media ${rule.conditionText}{${write(rule.cssRules, scope)}}`;
      if (rule instanceof CSSSupportsRule)
        return `@supports ${rule.conditionText}{${write(rule.cssRules, scope)}}`;
      if (rule instanceof CSSFontFaceRule) return rule.cssText;
      // Animations have one name for the whole page.
      if (rule instanceof CSSKeyframesRule && !/^(ui|k7r)[-_]/.test(rule.name)) return rule.cssText;
      return '';
    })
    .join('');
}

/** Splits a list of selectors, or with "::" one selector before its pseudo-element, but not inside brackets and quotes. */
function partsOf(selector: string, separator: ',' | '::' = ','): string[] {
  const pieces = selector.match(/"(?:[^"\\]|\\.)*"|\\.|::|[\s\S]/g) ?? [];
  const parts = [''];
  let depth = 0;
  for (const piece of pieces) {
    if (piece === '(' || piece === '[') depth++;
    if (piece === ')' || piece === ']') depth--;
    if (piece === separator && depth === 0) parts.push('');
    else parts[parts.length - 1] += piece;
  }
  return parts;
}

/** As specific as the site has written it: `:where` counts for nothing. */
function within(selector: string, scope: string): string {
  const [element = '', ...pseudo] = partsOf(selector.trim(), '::');
  const isPage = /^(html|:root|(html[\s>]+)?body)$/.test(element);
  const limited = isPage ? `:where(${scope})` : `${element}:where(${scope}, ${scope} *)`;
  return [limited, ...pseudo].join('::');
}
