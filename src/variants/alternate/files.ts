// The upload field of the alternate style.
import $ from 'jquery';
import '../../controls/fileupload';
import { lockInput } from '../../core/inputButton';
import { createSubmitFile } from '../../core/upload';
import { mainDialect } from '../../data/wire/main';
import { serverAddress } from '../../platform/settings';
import { sendFile } from '../shared/files';

Object.assign($, { submitFile: createSubmitFile({ wire: mainDialect.upload, address: () => serverAddress('../file'), send: sendFile }) });

/** A locked field keeps its file's name in sight; the picture stands in the grid. */
$.fn.fileupload.methods.readonly = lockInput;
