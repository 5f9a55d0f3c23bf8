import type { DaxelOptions } from '../../src/chart/resources';

/** What the issue list is given as its options. */
export const issueOptions = {
  issue_element_type_id: 411,
  plan_element_type_id: 412,
  task_element_type_id: 413,
  cont_element_type_id: 414,
};

/** The fields that the site's layouts name. */
export const fields = {
  codeWord: { element_type: 'TEXT', element_type_id: 401, element_label: 'Code Word' },
  surgeryDate: { element_type: 'TEXT', element_type_id: 402, element_options: 'format=date' },
  summary: { element_type: 'TEXTBOX', element_type_id: 403, element_options: 'rows=4' },
  illness: { element_type: 'TEXTBOX', element_type_id: 404, element_options: 'format=rich' },
  followUp: { element_type: 'CHECKBOX', element_type_id: 320 },
  diet: {
    element_type: 'DROPDOWN',
    element_type_id: 406,
    opt_list: ['Regular', 'Cardiac', 'Renal', 'Nothing by mouth'].map(option_name => ({ option_name })),
  },
  checklist: {
    element_type: 'CHECKLIST',
    element_type_id: 407,
    opt_list: [
      'Foley',
      'Early warning',
      'Restraints',
      'Blood thinner',
      'Diet',
      'Sodium',
      'Lines reviewed',
    ].map(option_name => ({ option_name })),
  },
  events: { element_type: 'EVENTLIST', element_type_id: 408 },
  history: { element_type: 'HISTORYLIST', element_type_id: 409 },
  issues: { element_type: 'ISSUEPLANLIST', element_type_id: 410 },
} satisfies Record<string, DaxelOptions>;

/** What is known of the checklist's options, in their order. */
export const smartOptions = [
  { option_class: 'QM', option_type: 'UC', option_config: '' },
  { option_class: 'QM', option_type: 'SEPSIS', option_config: '' },
  { option_class: 'QM', option_type: 'RESTRAINT', option_config: '' },
  { option_class: 'MED', option_type: '', option_config: 'ANTICOAGULANT' },
  { option_class: 'ORDER', option_type: 'ACTIVITY_TYPE', option_config: 'DIET' },
  { option_class: 'RESULT', option_type: '', option_config: 'LABS' },
  { option_class: '', option_type: '', option_config: '' },
];
