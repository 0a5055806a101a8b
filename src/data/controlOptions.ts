// The options of the app's own controls, as pages write them. The console tells authors which of theirs nobody reads.
const LIST = 'remoteName valueField textField whereStr whereItems items fromSysParameters';
/**
 * Spliced into the lists of datagrid, datalist, tree and schedule, so a name added here counts for
 * all four. The form spells out whereStr, whereItems and onLoad itself and would not get it. The
 * pieces are joined by the one space in each template, which keeps the last name here apart from
 * the next. On grids, itemOpener reads whereItems and onBeforeLoad from these options, and what
 * onBeforeLoad writes to whereStr is added to the item's keys.
 */
const READ = 'remoteName whereStr whereItems onBeforeLoad onLoad';
/**
 * Only datagrid and datalist take these; other lists with an onSelect, such as combobox and
 * refval, name it themselves. editForm holds the id of the form that openForm looks up for a
 * workflow item, and without it no form opens.
 */
const COMMANDS = 'viewCommandVisible editCommandVisible deleteCommandVisible editForm onSelect onInsert onUpdate onDelete';
/**
 * This is the whole list of both carousel and carousels, so an option for just one of them needs a
 * string of its own. It names remoteName without READ, and so has no conditions and no load
 * events.
 */
const PICTURES = 'remoteName pageSize imageField imageFolder captionField interval onClick';

/** The options of each control. */
export const OPTIONS: Record<string, string> = {
  form: 'remoteName tableName mode keys duplicateCheck isShowFlowIcon isAutoPageClose autoSubmit validateStyle recordLock whereStr whereItems onLoad onApply onApplied onFlowApplied onCancel',
  datagrid: `${READ} ${COMMANDS} sort order parentObject parentTable parentRow relationKeys keys pagination page pageSize totalMode totalColumns rownumbers showCheckbox showColumnTitle rowStyler editOnEnter readonly autoApply recordLock queryObj queryMode queryTitle autoQueryColumn title tableName reportFileName reportName sortName sortOrder onShowEditor onQuery onClickRow onLoadSuccess bordered hover striped condensed xsblock`,
  datalist: `${READ} ${COMMANDS} tableName keys page pageSize pagination columns listCls`,
  carousels: PICTURES,
  carousel: PICTURES,
  fieldonblur: 'bindingObject columns',
  reportviewer: 'remoteName reportName sortName sortOrder parameters datasources queryObj queryParams visible preload fit',
  clientmove: 'remoteName title columns targetDataGrid whereItems keyFields alwaysInsert columnMatchs',
  tree: `${READ} idField parentField textField levels nodeIcon borderColor backColor color selectedBackColor selectedColor showBorder onNodeSelected`,
  schedule: `${READ} titleField textField dateField dateToField timeFromField timeToField dateFormat timeFormat defaultItemClass onRenderItem views defaultView timeSplit startHour endHour editable`,
  combobox: `${LIST} onBeforeLoad onSelect`,
  refval: `${LIST} columns valueTitle textTitle panelTitle pageSize queryMode columnMatchs columnMatches valueCls textCls onSelect`,
  selectoptions: `${LIST} mode orientation multiple separator showTextbox`,
  datebox: 'format dateType startView minView pickerPosition container selectOnly dataType onSelect',
  timebox: 'minuteStep',
  dateselect: 'format year month day yearRangeFrom yearRangeTo',
  fileupload: 'folder fileSizeLimited isAutoNum filter onBeforeUpLoad onSuccess',
  switch: 'onText offText onValue offValue onSelect',
  slider: 'min max step',
  multiinput: 'separator items count whereStr whereItems',
  signature: 'background color format isGrid',
  QRcode: 'text',
  tarnqrcode: 'text',
  geolocation: 'geolocation',
  geomap: 'level valueType',
  place: 'valueType geoFormat',
  scan: 'onScan autoOpen',
  capture: 'uploadFolder fileSizeLimited quality',
  call: 'iconStyle',
};

/** Those of a grid's columns and of a form's fields. */
export const FIELD_OPTIONS = {
  datagrid:
    'field title hidden nowrap showxs showsm sortable alignment formatter format relation total editor required validType defaultValue',
  form: 'field title required validType defaultValue queryName queryTable operator dataType isNvarChar numDig startValue step',
};
