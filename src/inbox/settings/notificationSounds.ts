interface NotificationSoundOption {
  label: string;
  /** The phone's own sound, or a file in the app's folder `sounds`. */
  value: string;
}

export const defaultSound = 'default';

/** `scripts/sounds.mjs` makes them. The hospital names one in each notification that it sends. */
export const availableSoundFiles: readonly NotificationSoundOption[] = [
  { label: 'Default phone sound', value: defaultSound },
  { label: 'Sci-Fi alert 1', value: 'sci_fi_alert_1.wav' },
  { label: 'Sci-Fi alert 2', value: 'sci_fi_alert_2.wav' },
  { label: 'Sci-Fi alert 3', value: 'sci_fi_alert_3.wav' },
  { label: 'Sci-Fi alert 4', value: 'sci_fi_alert_4.wav' },
  { label: 'Beeper sound alert', value: 'beeper_double_alert.wav' },
  { label: 'Triple bell alert', value: 'triple_bell_alert.wav' },
  { label: 'Melody alert', value: 'melody_alert.wav' },
  { label: 'Triple tap alert', value: 'triple_tap_alert.wav' },
  { label: 'Double tap alert', value: 'double_tap_alert.wav' },
  { label: 'Low bell melody', value: 'low_bell_melody_alert.wav' },
  { label: 'Low melody', value: 'low_melody_sound.wav' },
  { label: 'Bell melody', value: 'bell_melody_sound.wav' },
  { label: 'Low single bubble alert', value: 'low_single_bubble_sound.wav' },
  { label: 'Low single ding alert', value: 'low_single_ding.wav' },
  { label: 'Bell melody 2', value: 'bell_ringtone_sound.wav' },
  { label: 'Double ding alert', value: 'double_ding_sound.wav' },
];
