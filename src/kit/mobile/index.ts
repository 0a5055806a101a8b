// The page kit of pages made for phones alone. Its events come to the elements and rise: "pagecreated" and "pageshown" to a page, "popupopened"
// and "popupclosed" to a pop-up.
import './links';

export { changePage, closeDialog, goBack, openDocument, type Start, startPages } from './changes';
export { type Loading, showLoading } from './loading';
export { activePage, type PageChange, screenHeight, wayHere } from './pages';
export { closePopup, openPopup, type PopupOptions } from './popups';
export { disable, enable, enhance, type Kind, refresh, widgetOf } from './widgets';
export { words } from './words';
