import { type Markup, markup } from '../ui';
import './yesNo.css';

/** A question with two answers: `name` is that of its radio buttons, whose values are "yes" and "no". */
export function yesNo(question: string, name: string, answer: boolean | null, isDisabled = false): Markup {
  const button = (value: 'yes' | 'no', label: string, isChecked: boolean) =>
    markup`<label class="ui-check"><input type="radio" name="${name}" value="${value}" ${isChecked && markup`checked`} ${isDisabled && markup`disabled`}>${label}</label>`;
  return markup`
    <fieldset class="ui-choices">
      <legend>${question}</legend>
      <div class="ui-side-by-side">${button('yes', 'Yes', answer === true)}${button('no', 'No', answer === false)}</div>
    </fieldset>`;
}
