import './localStart'
import '../../main/index'
import '../screenshot/offer'
