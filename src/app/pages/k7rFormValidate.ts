import { renderTemplate } from '../../framework';
import './k7rFormValidate.css';
import hoverTemplate from './k7rFormValidate.html?raw';
import { k7rPositionToElmt } from './k7rPositionToElmt';

type FormElement = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;

/** A field's element, or the options of a radio group. */
type FieldElements = FormElement | readonly FormElement[] | null | undefined;

/** Only the presence of a requirement counts, but for "LENGTH", "MIN_LENGTH", "OR", "REQUIRED" and "REGEX_REMOVE". */
export interface FieldRequirements {
  IS_A_NUMBER?: unknown;
  NOT_ZERO?: unknown;
  NOT_NULL?: unknown;
  RADIO_NOT_NULL?: unknown;
  LENGTH?: number;
  MIN_LENGTH?: number;
  EMAIL?: unknown;
  CHECKED?: unknown;
  /** Another field that makes this one valid, whatever else it lacks. */
  OR?: ValidatedField;
  REQUIRED?: boolean;
  /** Lets an empty value pass "LENGTH" and "MIN_LENGTH". */
  CAN_BE_NULL?: unknown;
  /** What does not count for "LENGTH" and "MIN_LENGTH": an expression, or its text "/\D/g". */
  REGEX_REMOVE?: RegExp | string;
}

interface ValidatedField {
  elmt: FieldElements;
  desc: string;
  reqs: FieldRequirements;
}

type MarkInvalid = (elmt: FieldElements, desc: string, reqs: FieldRequirements) => void;
type Reset = (elmt: FieldElements) => void;

const email =
  /^(?:[^<>()[\]\\.,;:\s@"]+(?:\.[^<>()[\]\\.,;:\s@"]+)*|".+")@(?:\[\d{1,3}(?:\.\d{1,3}){3}\]|(?:[a-z\d-]+\.)+[a-z]{2,})$/i;

/** Checks the fields of a form and marks those that are not filled in as they should be. For screens that sites build: ours do without. */
export class k7rFormValidate {
  readonly aFields: ValidatedField[] = [];
  readonly fnMarkInvalid: MarkInvalid;
  readonly fnReset: Reset;

  /** Who brings a marker of their own also brings what takes its marks off. */
  constructor(
    readonly bShowInvalidMsg: boolean,
    fnMarkInvalid?: MarkInvalid | null,
    fnReset?: Reset | null,
  ) {
    this.fnMarkInvalid = fnMarkInvalid ?? markInvalid;
    this.fnReset = fnMarkInvalid ? (fnReset ?? (() => {})) : unmark;
  }

  add(domElmt: FieldElements, sDesc: string, oReq: FieldRequirements): void {
    this.aFields.push({ elmt: domElmt, desc: sDesc, reqs: oReq });
  }

  reset(): void {
    for (const field of this.aFields.toReversed()) this.fnReset(field.elmt);
  }

  /** Shows which fields must be filled in; with `bInvalidOnly` only those that are not yet. */
  highlightRequired(bInvalidOnly = false): void {
    for (const field of this.aFields.toReversed()) {
      const isDone = bInvalidOnly && this.fnValidateField(field);
      if (!isDone && field.reqs.REQUIRED === false) continue;
      for (const element of all(field.elmt)) element.classList.toggle('k7r_rnd_required_input', !isDone);
    }
  }

  fnValidateField({ elmt, reqs }: ValidatedField): boolean {
    if (reqs.OR && this.fnValidateField(reqs.OR)) return true;
    const elements = all(elmt);
    const value = elements[0]?.value ?? '';
    const length = reqs.REGEX_REMOVE ? value.replace(expression(reqs.REGEX_REMOVE), '').length : value.length;
    const mayBeEmpty = 'CAN_BE_NULL' in reqs && value === '';
    const rules: { [name in keyof FieldRequirements]: () => boolean } = {
      IS_A_NUMBER: () => !Number.isNaN(Number(value)),
      NOT_ZERO: () => Number(value) !== 0,
      NOT_NULL: () => value !== '',
      RADIO_NOT_NULL: () => elements.length === 0 || Boolean(elements.findLast(isChecked)?.value),
      LENGTH: () => mayBeEmpty || length === Number(reqs.LENGTH),
      MIN_LENGTH: () => mayBeEmpty || length >= Number(reqs.MIN_LENGTH),
      EMAIL: () => email.test(value),
      CHECKED: () => isChecked(elements[0]),
    };
    return Object.entries(rules).every(([name, isMet]) => !(name in reqs) || isMet());
  }

  /** Checks every field and marks the invalid ones. */
  isValid(): boolean {
    let isValid = true;
    for (const field of this.aFields.toReversed()) {
      this.fnReset(field.elmt);
      if (all(field.elmt).length === 0 || this.fnValidateField(field)) continue;
      isValid = false;
      if (this.bShowInvalidMsg) this.fnMarkInvalid(field.elmt, field.desc, field.reqs);
    }
    return isValid;
  }
}

function all(elmt: FieldElements): readonly FormElement[] {
  if (!elmt) return [];
  return elmt instanceof Element ? [elmt] : elmt;
}

function isChecked(element: FormElement | undefined): boolean {
  return element instanceof HTMLInputElement && element.checked;
}

function expression(source: RegExp | string): RegExp {
  if (source instanceof RegExp) return source;
  const [, pattern = source, flags] = /^\/(.*)\/([a-z]*)$/s.exec(source) ?? [];
  return new RegExp(pattern, flags);
}

const marks = new WeakMap<Element, AbortController>();
let hover: HTMLElement | undefined;

function markInvalid(elmt: FieldElements, desc: string, reqs: FieldRequirements): void {
  const elements: readonly HTMLElement[] = all(elmt);
  for (const element of elements) {
    marks.get(element)?.abort();
    const mark = new AbortController();
    marks.set(element, mark);
    element.classList.add('k7r_rnd_invalid_input_highlight');
    element.setAttribute('aria-invalid', 'true');
    element.addEventListener('pointerenter', () => showNeeds(element, desc, reqs), { signal: mark.signal });
    // A finger leaves as soon as it lifts: then the message goes when its time is over.
    const leave = (event: PointerEvent) => {
      if (event.pointerType !== 'touch') hover?.remove();
    };
    element.addEventListener('pointerleave', leave, { signal: mark.signal });
  }
}

function unmark(elmt: FieldElements): void {
  for (const element of all(elmt)) {
    marks.get(element)?.abort();
    marks.delete(element);
    element.classList.remove('k7r_rnd_invalid_input_highlight');
    element.removeAttribute('aria-invalid');
  }
}

function showNeeds(element: HTMLElement, desc: string, reqs: FieldRequirements): void {
  const has = (...names: (keyof FieldRequirements)[]) => names.some(name => name in reqs);
  const message = renderTemplate(hoverTemplate, {
    field_desc: desc,
    requirements: has(
      'NOT_ZERO',
      'NOT_NULL',
      'RADIO_NOT_NULL',
      'EMAIL',
      'LENGTH',
      'MIN_LENGTH',
      'IS_A_NUMBER',
    ),
    not_null: has('NOT_ZERO', 'NOT_NULL', 'RADIO_NOT_NULL'),
    valid_email: has('EMAIL'),
    valid_length: has('LENGTH'),
    length_cnt: reqs.LENGTH,
    valid_min_length: has('MIN_LENGTH'),
    min_length_cnt: reqs.MIN_LENGTH,
    is_a_number: has('IS_A_NUMBER'),
    or_section: has('OR'),
    other_fields: reqs.OR ? [{ field_name: reqs.OR.desc, be_checked: 'CHECKED' in reqs.OR.reqs }] : [],
  }).toElement();
  message.addEventListener('click', event => {
    event.stopPropagation();
    if (event.target instanceof Element && event.target.closest('.k7r_rnd_invalid_input_hover_close'))
      message.remove();
  });
  message.addEventListener('animationend', () => message.remove());
  hover?.remove();
  hover = message;
  document.body.append(message);
  k7rPositionToElmt(message, element);
}
