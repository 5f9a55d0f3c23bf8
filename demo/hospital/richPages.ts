// The site's own pages about alerts, by the subroutine that writes them.

const flowsheet = (value: string) =>
  `<div rcs_flowsheet="Chemistry"><p rcs_flowsheet_item="K" rcs_flowsheet_units="mmol/L" rcs_flowsheet_last_value="${value}" rcs_flowsheet_last_date="03/05" rcs_flowsheet_range="3.5,5.1"></p></div>`;

const potassium_page = `<div class="rcs_main_section"><div class="rcs_header">Potassium</div>${flowsheet('6.8')}<button class="rcs_btn_blue" rcs_action="read">x</button><button class="rcs_grid_3" rcs_action="forward">Forward</button></div>`;

const all_actions = `<div class="rcs_main_section"><div class="rcs_header">Hemoglobin</div>
<p style="color: #ffe14d">Group O is short today.</p>
<div class="rcs_bubble"><span class="rcs_label">Latest</span> <span class="rcs_normalcy_critical">5.9 g/dL</span> on <b rcs_date_format="MM/DD/YYYY">03/05/2024</b></div>
${flowsheet('4.1')}
<div class="rcs_accordion" rcs_accordion_title="What to do" rcs_accordion_open="true"><p>Transfuse below 7 g/dL.</p></div>
<div class="rcs_accordion" rcs_accordion_title="Background"><table class="rcs_table_basic"><tbody><tr><td>Yesterday</td><td>8.1</td></tr></tbody></table></div>
<div class="rcs_grid_3"><button class="rcs_btn_green" rcs_action="acknowledge">Acknowledge</button></div><div class="rcs_grid_3"><button class="rcs_btn_red" rcs_action="reject">Reject</button></div><div class="rcs_grid_3"><button class="rcs_btn_blue" rcs_action="forward">Forward</button></div>
<div class="rcs_grid_2"><button class="rcs_btn_blue" rcs_action="quickview">QuickView</button></div><div class="rcs_grid_2"><button class="rcs_btn_blue" rcs_action="history">History</button></div>
<div class="rcs_grid_2"><button class="rcs_btn_blue" rcs_action="add_task" rcs_task_date="3" rcs_task_description="Check hemoglobin">Task</button></div><div class="rcs_grid_2"><button class="rcs_btn_purple" rcs_action="add_order" rcs_order_synonym="8802" rcs_order_details='{"units":2}'>Order blood</button></div>
<div class="rcs_grid_4"><button rcs_action="dismiss">x</button></div><div class="rcs_grid_4"><button rcs_action="follow_up" rcs_follow_up_options="Flag,Unflag">x</button></div><div class="rcs_grid_4"><button rcs_action="read">x</button></div><div class="rcs_grid_4"><button rcs_action="mute">x</button></div>
<div class="rcs_footer"><button class="rcs_btn_blue" rcs_action="back">Back</button></div></div>`;

export const richPages = {
  potassium_page,
  all_actions,
  /** Its bare "&" is no valid markup. */
  broken_page: '<div>Magnesium & more</div>',
};
