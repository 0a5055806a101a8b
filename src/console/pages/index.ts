import './definition';
import './designer';
import './templates';
