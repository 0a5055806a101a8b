// The texts of pages made for phones: those of their controls by marker and key, and single messages by path.
// Each in English, for Hong Kong, in simplified and in traditional characters. One text alone is for all languages.

export const languages = ['ENG', 'HKG', 'SIM', 'TRA'] as const;
/**
 * The place in the four-text form is the place of the language in languages: 'SIM' stands at index
 * 2, so index 2 of ok gives '确定'. All four members are plain strings, so the compiler cannot
 * notice two that have changed places; whoever reorders languages has to reorder every entry too.
 * Two or three texts do not compile. The one-text form has only index 0, so a reader must look at
 * the length first: index 2 of it would be undefined.
 */
export type Translated = readonly [string] | readonly [english: string, hongKong: string, simplified: string, traditional: string];

/**
 * From here down to important stand the texts that are used at least twice below. Each place holds
 * a reference to the same tuple, so a new wording reaches all of them at once. They have to stay
 * above controlTexts and messages, which read them while the module loads: a const that is read
 * before its own line throws a ReferenceError.
 */
const ok: Translated = ['OK', '確定', '确定', '確定'];
const cancel: Translated = ['Cancel', '取消', '取消', '取消'];
const refresh: Translated = ['Refresh', '刷新', '刷新', '刷新'];
const updating: Translated = ['Updating data', '正在保存資料', '正在保存数据', '正在保存資料'];
/**
 * The word for deleting, shared by the grid, the flow control and two of the caption lists (places
 * 21 and 15). The caption 'Open' is a separate text, written out at place 9 of
 * 'Web/webClientMainFlow/UIText'.
 */
const opened: Translated = ['Delete', '刪除', '删除', '刪除'];
/**
 * Serves both tables: as notUpdateMessage of 'tarn-form' and as the whole message
 * 'Quillmere/CheckHasSaved'.
 */
const notSaved: Translated = ['You have to save the record first.', '請先保存這筆資料。', '请先保存这条数据。', '請先保存這筆資料。'];
const submit: Translated = ['Submit', '呈送', '呈送', '呈送'];
const approve: Translated = ['Approve', '簽核', '签核', '簽核'];
/**
 * This is handing an item back in a flow, 退回. The grid's backText is 返回, going back to where one
 * was, and so has its own entry. Equal or similar English is no reason to share a tuple: 'Close'
 * is 結案 in 'tarn-flow' but 關閉 in 'FLClientControls/SubmitConfirm/UIText'.
 */
const back: Translated = ['Return', '退回', '退回', '退回'];
const reject: Translated = ['Reject', '作廢', '作废', '作廢'];
const plus: Translated = ['Plus', '加簽', '加签', '加簽'];
const notify: Translated = ['Notify', '通知', '通知', '通知'];
const pause: Translated = ['Pause', '暫停', '暂停', '暫停'];
/**
 * Used in one list joined by ';' (place 24) and in one joined by ',' (place 3), so its texts may
 * contain neither sign.
 */
const comment: Translated = ['Comment', '意見', '意见', '意見'];
const retake: Translated = ['Retake', '取回', '取回', '取回'];
const todo: Translated = ['Todo', '待辦', '待办', '待辦'];
const history: Translated = ['History', '經辦', '经办', '經辦'];
const delayed: Translated = ['Delay', '逾時', '逾时', '逾時'];
/**
 * Hong Kong says 上載 where the other traditional text says 上傳. The second and fourth texts are
 * equal in many entries, but one cannot be filled in from the other unseen.
 */
const upload: Translated = ['Upload File', '上載文件', '上传文件', '上傳文件'];
/**
 * One caption for two keys of 'tarn-flow', D_STEP_ID and S_STEP_ID, and for place 1 of the work
 * list's columns.
 */
const step: Translated = ['work name', '作業名稱', '作业名称', '作業名稱'];
const sender: Translated = ['sender', '寄件者', '寄件者', '寄件者'];
const status: Translated = ['status', '狀態', '状态', '狀態'];
const information: Translated = ['infomation', '意見建議', '意见建议', '意見建議'];
const updated: Translated = ['update date', '更新日期', '更新日期', '更新日期'];
const urgent: Translated = ['Urgent', '緊急', '紧急', '緊急'];
const important: Translated = ['Important', '重要', '重要', '重要'];

/**
 * The outer key is the control's marker, the inner one the name of the text. Both are plain
 * strings to the compiler, so a key renamed here but not where it is read shows up only at run
 * time, as undefined. Inner keys are unique only within their marker: unsentMessage takes a {0} in
 * 'tarn-main' and none in 'tarn-form'. Where a message has {0}, all four texts need it; with 3,
 * giveUpMessage reads 'Change 3 was not stored.' In 'tarn-validate' the leading blanks count:
 * 'UserID' and ' can not be empty' make one sentence, so do not trim them.
 */
export const controlTexts: Record<string, Record<string, Translated>> = {
  'tarn-logon': {
    userIDText: ['UserID', '用戶編號', '用户编号', '用戶編號'],
    passwordText: ['Password', '密碼', '密码', '密碼'],
    databaseText: ['Database', '資料庫', '数据库', '資料庫'],
    solutionText: ['Solution', '方案', '方案', '方案'],
    rememberText: ['Remember', '記住我', '记住我', '記住我'],
    logonText: ['Logon', '登入', '登入', '登入'],
    cancelText: cancel,
    noCookiesMessage: [
      'This browser blocks cookies, without which nobody can log on. Allow them for this site, then try again.',
      '此瀏覽器封鎖了 Cookie，因此無法登入。請允許本網站使用 Cookie，然後再試一次。',
      '此浏览器阻止了 Cookie，因此无法登入。请允许本网站使用 Cookie，然后再试一次。',
      '此瀏覽器封鎖了 Cookie，因此無法登入。請允許本網站使用 Cookie，然後再試一次。',
    ],
    userIDValidateMessage: ['UserID can not be empty.', '請輸入用戶編號。', '请输入用户编号。', '請輸入用戶編號。'],
  },
  'tarn-main': {
    refreshText: refresh,
    logoutText: ['Logout', '登出', '登出', '登出'],
    menuText: ['Menu', '選單', '菜单', '選單'],
    flowText: ['Flow', '流程', '流程', '流程'],
    messageText: ['Message', '訊息', '消息', '訊息'],
    changePasswordText: ['Change Password', '修改密碼', '修改密码', '修改密碼'],
    placeholderText: ['Search menu', '搜尋選單', '搜索菜单', '搜尋選單'],
    unsentMessage: [
      'Changes that wait on this device and are not sent: {0}. Log out all the same?',
      '此裝置上有 {0} 筆異動尚未送出，仍要登出嗎？',
      '此设备上有 {0} 条更改尚未发送，仍要退出吗？',
      '此裝置上有 {0} 筆異動尚未送出，仍要登出嗎？',
    ],
  },
  'tarn-password': {
    okText: ok,
    cancelText: cancel,
    oldPassowrdText: ['Old Password', '舊密碼', '旧密码', '舊密碼'],
    newPassowrdText: ['New Password', '新密碼', '新密码', '新密碼'],
    confirmPassowrdText: ['Confirm Password', '確認密碼', '确认密码', '確認密碼'],
    notMatchText: ['Password not match.', '兩次輸入的密碼不同。', '两次输入的密码不同。', '兩次輸入的密碼不同。'],
    failedText: ['Password modified failed.', '密碼修改失敗。', '密码修改失败。', '密碼修改失敗。'],
    successedText: ['Password modified successfully.', '密碼已修改。', '密码已修改。', '密碼已修改。'],
  },
  'tarn-datagrid': {
    insertText: ['Insert', '新增', '新增', '新增'],
    updateText: ['Update', '修改', '修改', '修改'],
    deleteText: opened,
    detailText: ['Detail', '明細', '明细', '明細'],
    viewText: ['View', '查看', '查看', '查看'],
    previousPageText: ['Previous page', '上一頁', '上一页', '上一頁'],
    nextPageText: ['Next page', '下一頁', '下一页', '下一頁'],
    queryText: ['Query', '查詢', '查询', '查詢'],
    refreshText: refresh,
    backText: ['Back', '返回', '返回', '返回'],
    confirmDeleteText: ['Sure to delete data?', '確定要刪除資料嗎？', '确定要删除数据吗？', '確定要刪除資料嗎？'],
    noRowsText: ['There are no rows.', '沒有資料。', '没有数据。', '沒有資料。'],
    loadingMessage: ['Loading data', '正在加載資料', '正在加载数据', '正在加載資料'],
    updatingMessage: updating,
    offlineSendText: ['Send what waits', '傳送等候中的變更', '发送等待中的更改', '傳送等候中的變更'],
    alwaysOfflineMessage: ['Always offline', '仍然離線', '仍然离线', '仍然離線'],
    giveUpMessage: [
      'Change {0} was not stored. Give it up?',
      '第{0}筆資料更新失敗，是否放棄此筆異動？',
      '第{0}条数据更新失败，是否放弃此项更改？',
      '第{0}筆資料更新失敗，是否放棄此筆異動？',
    ],
    giveUpBelowMessage: [
      'Changes below it, which go with it: {0}',
      '其下的{0}筆異動也會一併放棄。',
      '其下的{0}项更改也会一并放弃。',
      '其下的{0}筆異動也會一併放棄。',
    ],
    notKeptMessage: [
      'This device could not store the change.',
      '此裝置無法保存這項變更。',
      '此设备无法保存这项更改。',
      '此裝置無法保存這項變更。',
    ],
    goneMessage: ['The record has been deleted.', '這筆資料已被刪除。', '这条数据已被删除。', '這筆資料已被刪除。'],
    changedMessage: ['Somebody else has changed the record.', '這筆資料已被他人修改。', '这条数据已被他人修改。', '這筆資料已被他人修改。'],
  },
  'tarn-form': {
    okText: ok,
    cancelText: cancel,
    updatingMessage: updating,
    updateFailMessage: ['Update data faild.', '資料保存失敗。', '数据保存失败。', '資料保存失敗。'],
    updateSuccessMessage: ['Update data successed.', '資料已保存。', '数据已保存。', '資料已保存。'],
    notUpdateMessage: notSaved,
    maybeSavedMessage: [
      'Your changes may have been saved. Press OK again: nothing is stored twice.',
      '您的變更可能已經保存。請再按一次確定，不會重複保存。',
      '您的更改可能已经保存。请再按一次确定，不会重复保存。',
      '您的變更可能已經保存。請再按一次確定，不會重複保存。',
    ],
    overtakenMessage: [
      'This record has been changed since you opened it. Press OK again to save yours, or close the form and open the record anew.',
      '您開啟此資料後，它已被更改。再按一次確定即保存您的內容，或關閉表單後重新開啟此資料。',
      '您打开此数据后，它已被更改。再按一次确定即保存您的内容，或关闭表单后重新打开此数据。',
      '您開啟此資料後，它已被更改。再按一次確定即保存您的內容，或關閉表單後重新開啟此資料。',
    ],
    leaveMessage: [
      'What you have entered here is not saved. Leave this page all the same?',
      '您在此頁輸入的內容尚未保存。仍要離開此頁嗎？',
      '您在此页输入的内容尚未保存。仍要离开此页吗？',
      '您在此頁輸入的內容尚未保存。仍要離開此頁嗎？',
    ],
    unsentMessage: [
      'Your request is saved, but not sent yet. Leave this page all the same?',
      '您的申請已保存，但尚未送出。仍要離開此頁嗎？',
      '您的申请已保存，但尚未发送。仍要离开此页吗？',
      '您的申請已保存，但尚未送出。仍要離開此頁嗎？',
    ],
    sameRowMessage: [
      'The server has a record like yours. Is it the one that you have entered?',
      '伺服器上有一筆相似的資料。這是您輸入的那一筆嗎？',
      '服务器上有一条相似的数据。这是您输入的那一条吗？',
      '伺服器上有一筆相似的資料。這是您輸入的那一筆嗎？',
    ],
  },
  'tarn-query': { clearText: ['Clear', '清除', '清除', '清除'] },
  'tarn-validate': {
    valueNotNullMessage: [' can not be empty', '不能空白', '不能为空', '不可空白'],
    valueNotLessThanMessage: [' should be less than ', '不能大於', '不能大于', '不可大於'],
    valueNotGreaterThanMessage: [' should be greater than ', '不能小於', '不能小于', '不可小於'],
    valueNotInRangeMessage: [' is not in range', '不在範圍內', '不在范围内', '不在範圍內'],
    valueDuplicateMessage: ['record already exist in database', '資料庫已有這筆資料', '数据库中已有这条数据', '資料庫已有這筆資料'],
    valueNotidCardMessage: [': this is no identity number', '不是有效的身份證號碼', '不是有效的身份证号码', '不是有效的身份證號碼'],
    valueNotUrlMessage: [': this is no web address', '不是有效的網址', '不是有效的网址', '不是有效的網址'],
    valueNotemailMessage: [': this is no e-mail address', '不是有效的電郵地址', '不是有效的电子邮件地址', '不是有效的電子郵件地址'],
  },
  'tarn-file': {
    uploadingMessage: ['Uploading file', '正在上載文件', '正在上传文件', '正在上傳文件'],
    ExtensionNotMatchMessage: ['File does not have extension in', '文件的類型不是', '文件的类型不是', '文件的類型不是'],
  },
  'tarn-flow': {
    ToDoListText: todo,
    ToDoHisText: history,
    NotifyText: notify,
    DelayText: delayed,
    SubmitText: submit,
    ApproveText: approve,
    ReturnText: back,
    RejectText: reject,
    PlusText: plus,
    FlowDeleteText: opened,
    PauseText: pause,
    CommentText: comment,
    RetakeText: retake,
    DraftText: ['Draft', '草稿', '草稿', '草稿'],
    ValidateText: ['Validate', '驗證', '验证', '驗證'],
    CloseText: ['Close', '結案', '结案', '結案'],
    UploadText: upload,
    FLOW_DESC: ['flow', '流程', '流程', '流程'],
    D_STEP_ID: step,
    S_STEP_ID: step,
    USERNAME: sender,
    SENDTO_NAME: ['send to', '經辦者', '经办者', '經辦者'],
    STATUS: status,
    FORM_PRESENT_CT: ['flow condition', '單據號碼', '单据号码', '單據號碼'],
    REMARK: information,
    UPDATE_WHOLE_TIME: updated,
    URGENT: urgent,
    IMPORTANT: important,
    noPageText: [
      'This item has no page here that could be opened.',
      '此項目在這裡沒有可開啟的頁面。',
      '此项目在这里没有可打开的页面。',
      '此項目在這裡沒有可開啟的頁面。',
    ],
    maybeDoneText: [
      'No answer came from the server, but this may have been done: the work list shows it.',
      '伺服器沒有回應，但這項操作可能已經完成，請查看待辦事項。',
      '服务器没有响应，但这项操作可能已经完成，请查看待办事项。',
      '伺服器沒有回應，但這項操作可能已經完成，請查看待辦事項。',
    ],
    listText: ['Work list', '待辦事項', '待办事项', '待辦事項'],
  },
  'tarn-devices': {
    placeText: ['Choose a place', '選擇地點', '选择地点', '選擇地點'],
    photoText: ['Take a picture', '拍照', '拍照', '拍照'],
    scanText: ['Scan a code', '掃描條碼', '扫描条码', '掃描條碼'],
    callText: ['Call', '致電', '拨打', '撥打'],
    messageText: ['Send a message', '發送短訊', '发送短信', '傳送簡訊'],
    sendText: ['send', '發送', '发送', '傳送'],
    contactText: ['Choose from the phone book', '從通訊錄選擇', '从通讯录选择', '從通訊錄選擇'],
    storedText: ['The picture is stored.', '照片已上載。', '照片已上传。', '照片已上傳。'],
  },
  'tarn-geolocation': {
    notSupportMessage: [
      'Geolocation is not supported by this browser.',
      '此瀏覽器不支援定位。',
      '此浏览器不支持定位。',
      '此瀏覽器不支援定位。',
    ],
  },
  'tarn-warning': {
    lostConnectionMessage: ['Lost Internet connection!', '沒有網路連線!', '没有网路连线!', '沒有網路連線!'],
    logonText: ['Log on', '登入', '登入', '登入'],
  },
};

/** A message of several captions: pages take them by their place. */
interface Captions {
  /**
   * The sign between the captions of this message. No caption in the list may contain it, in any
   * language: a comma inside the first column's caption would make two pieces of it and push
   * sender and all after it one place on.
   */
  joint: ',' | ';';
  /**
   * Places may be left out, and the gaps carry meaning. The work list's columns have 1, then 3 to
   * 6; if the captions were joined without an empty piece for 2, sender would move up and a page
   * asking for place 3 would get another caption. Number keys are enumerated in ascending order,
   * however they are written here.
   */
  at: Record<number, Translated>;
}

/**
 * The whole path is one flat key; the slashes do not nest. An entry is either a tuple or a
 * Captions object, and a reader has to tell them apart before using it: test for joint or for an
 * array, not for at, because arrays have a method of that name in current engines. Places hold
 * only within their own message: 16 is Submit in 'FLClientControls/FLNavigator/NavText' but Notify
 * in 'Web/webClientMainFlow/UIText', so a caption cannot be carried from one list to another with
 * its number.
 */
export const messages: Record<string, Translated | Captions> = {
  'Quillmere/CheckHasSaved': notSaved,
  'FLClientControls/FLNavigator/PauseSucceed': ['The item is paused.', '項目已暫停。', '项目已暂停。', '項目已暫停。'],
  'FLClientControls/FLNavigator/NavText': {
    joint: ';',
    at: { 16: submit, 17: approve, 18: back, 19: reject, 20: notify, 21: opened, 22: plus, 23: pause, 24: comment },
  },
  'OrvoNetClient/FrmClientMain/ToDoListColumns': {
    joint: ',',
    at: { 1: step, 3: sender, 4: information, 5: updated, 6: status },
  },
  'Web/webClientMainFlow/UIText': {
    joint: ';',
    at: {
      2: todo,
      3: history,
      4: delayed,
      6: approve,
      8: back,
      9: ['Open', '開啟', '打开', '開啟'],
      14: retake,
      15: opened,
      16: notify,
      18: ['Hasten', '催辦', '催办', '催辦'],
    },
  },
  'FLClientControls/SubmitConfirm/UIText': {
    joint: ',',
    at: {
      1: important,
      2: urgent,
      3: comment,
      5: ['Role', '角色', '角色', '角色'],
      6: ok,
      7: ['Close', '關閉', '关闭', '關閉'],
      10: ['Return to', '退回至', '退回至', '退回至'],
      12: upload,
      14: ['Preview', '預覽', '预览', '預覽'],
    },
  },
};
