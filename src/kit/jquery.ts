// Bootstrap's behaviour looks for a global jQuery when it loads, so this stands before it.
import $ from 'jquery';
// This is the first script of every page in which something is typed: whoever listens to keys comes later.
import './composing';

// An app and its server are two sites on a phone: the session's cookie must go along.
$.ajaxSetup({ xhrFields: { withCredentials: true } });
Object.assign(window, { $, jQuery: $ });
