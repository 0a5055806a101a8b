import './designer';
import './templates';
