import type { CodeBundleEntry } from './codeBundle';

type InjectionType = 'text/css' | 'text/javascript' | 'text/template';

interface InjectionItem {
  order: number;
  name: string;
  content: string;
  type: InjectionType;
}

const typeOf = new Map<string, InjectionType>([
  ['css', 'text/css'],
  ['js', 'text/javascript'],
  ['tpl', 'text/template'],
]);

const marks: Record<InjectionType, string> = {
  'text/css': 'removable-style-injected',
  'text/javascript': 'removable-script-injected',
  'text/template': 'removable-template-injected',
};

/** Leaves out what is neither style, script nor template. */
export function injectionItems(files: CodeBundleEntry[]): InjectionItem[] {
  return files.flatMap(({ name, extension, content }, order) => {
    const type = typeOf.get(extension);
    return type ? [{ order, name, content, type }] : [];
  });
}

/** Each script runs as it is inserted; one that throws doesn't keep the others from running. */
export function injectContentFilesToIndex(items: InjectionItem[]): void {
  for (const { name, content, type } of items.toSorted((a, b) => a.order - b.order)) {
    const element = document.createElement(type === 'text/css' ? 'style' : 'script');
    element.id = name;
    element.type = type;
    element.setAttribute(marks[type], 'true');
    element.textContent = content;
    document.head.append(element);
  }
}

/** What its scripts have defined stays until the app restarts. */
export function removeInjectedFiles(): void {
  removeFromHead(
    `[${marks['text/javascript']}=true], [${marks['text/css']}=true], [${marks['text/template']}=true]`,
  );
}

/** What the start page marks as replaceable, and every template that no bundle has brought. */
export function disableDefaultScriptsStyles(): void {
  removeFromHead(
    `[removable-style=true], [removable-script=true], script[type="text/template"]:not([${marks['text/template']}=true])`,
  );
}

function removeFromHead(selector: string): void {
  for (const element of document.head.querySelectorAll(selector)) element.remove();
}
