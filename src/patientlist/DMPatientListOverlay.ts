import type { DAXELMobile } from '../app/DAXELMobile';
import { type IntroductionContent, PageIntroduction } from '../navigation/PageIntroduction';

const content: IntroductionContent = {
  label: 'How to use the patient list',
  key: 'show_patient_list_overlay',
  screens: [
    {
      title: 'Navigating the Patient List',
      swipes: {
        right:
          'SWIPE RIGHT over a patient to multiselect some or all patients and Remove Patients, Sign-out Coverage',
        left: 'SWIPE LEFT over patient to perform actions on a single patient: Add Task, Open Quickview, Remove Patient, More…',
      },
    },
    {
      title: 'Patient List Views & Functions',
      rows: [
        { icon: 'hand', text: 'TAP Patient Name to display QuickView' },
        {
          icon: 'add-patient',
          caption: 'Add Patient',
          text: 'TAP "Add Patient" to add a new patient to the list',
        },
        {
          icon: 'caret-down',
          caption: 'Day',
          text: 'TAP "DAY" to cycle list views: Night View, Task View, Day View...',
        },
      ],
    },
    {
      title: 'Patient List Views & Functions',
      rows: [
        { icon: 'search', caption: 'Search', text: 'TAP "Search" to search by: any text' },
        { icon: 'person', caption: 'Sort', text: 'TAP "Sort" to sort by: Patient Name or Location' },
        {
          face: 'All',
          caption: 'Show',
          text: 'TAP "Show" in task list view to filter tasks by: Day, Night, Not Set, All..',
        },
      ],
    },
  ],
};

export class DMPatientListOverlay extends PageIntroduction {
  constructor(parent: DAXELMobile, data: { show_overlay: boolean }) {
    super('DMPatientListOverlay', content, parent, data);
  }
}
