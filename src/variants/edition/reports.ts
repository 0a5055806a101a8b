// Reports of the edition: the server makes them in a mode of their own.
import $ from 'jquery';
import '../../core/reportviewer';
import { replace } from '../../kit/control/registry';
import { send } from '../../platform/requests';
import { serverAddress } from '../../platform/settings';

replace($, 'exportFile', (live) => (type, id, parameters, success, failure, completion) => {
  if (type !== 'report') return live(type, id, parameters, success, failure, completion);
  const fields = { mode: 'exportReport', param: JSON.stringify(parameters), id };
  return send(serverAddress('../main'), fields, { success, failure, completion });
});
