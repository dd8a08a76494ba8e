import '../../main/index'
