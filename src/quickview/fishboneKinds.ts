interface Place {
  element: string;
  /** In the template. */
  key: string;
  label: string;
  /** Yesterday's value stands above today's instead of before it; "never": it is not shown. */
  prior?: 'above' | 'never';
}

const place = (element: string, key: string, label: string, prior?: Place['prior']): Place => ({
  element,
  key,
  label,
  prior,
});

/** The places of each diagram, by the `field` of a placeholder. */
export const fishboneKinds: ReadonlyMap<string, { flag: string; places: readonly Place[] }> = new Map([
  [
    'fishbone_chem7',
    {
      flag: 'show_chem7',
      places: [
        place('CHEM_Na', 'chem_na', 'Sodium'),
        place('CHEM_Cl', 'chem_cl', 'Chloride'),
        place('CHEM_BUN', 'chem_bun', 'BUN'),
        place('CHEM_K', 'chem_k', 'Potassium'),
        place('CHEM_CO2', 'chem_co2', 'CO2'),
        place('CHEM_Creatinine', 'chem_creatinine', 'Creatinine'),
        place('CHEM_GlucoseLevel', 'chem_glucose', 'Glucose', 'above'),
        place('CHEM_Ca', 'chem_ca', 'Calcium', 'never'),
        place('CHEM_Mg', 'chem_mg', 'Magnesium', 'never'),
        place('CHEM_Phosphate', 'chem_phosphate', 'Phosphate', 'never'),
      ],
    },
  ],
  [
    'fishbone_cbc',
    {
      flag: 'show_cbc',
      places: [
        place('CBC_WBC', 'cbc_wbc', 'White cells', 'above'),
        place('CBC_Hb', 'cbc_hb', 'Haemoglobin'),
        place('CBC_HCT', 'cbc_hct', 'Haematocrit'),
        place('CBC_PLT', 'cbc_plt', 'Platelets', 'above'),
      ],
    },
  ],
  [
    'fishbone_hepatic',
    {
      flag: 'show_hepatic',
      places: [
        place('HEPATIC_TotalProtein', 'hepatic_total_protein', 'Total protein'),
        place('HEPATIC_Albumin', 'hepatic_albumin', 'Albumin'),
        place('HEPATIC_TotalBili', 'hepatic_total_bili', 'Total bilirubin'),
        place('HEPATIC_DirectBili', 'hepatic_direct_bili', 'Direct bilirubin'),
        place('HEPATIC_AST', 'hepatic_ast', 'AST'),
        place('HEPATIC_ALT', 'hepatic_alt', 'ALT'),
        place('HEPATIC_AlkPhos', 'hepatic_alk_phos', 'Alkaline phosphatase'),
      ],
    },
  ],
  [
    'fishbone_coag',
    {
      flag: 'show_coag',
      places: [
        place('COAG_PTT', 'coag_ptt', 'PTT'),
        place('COAG_PT', 'coag_pt', 'PT'),
        place('COAG_INR', 'coag_inr', 'INR'),
      ],
    },
  ],
]);
